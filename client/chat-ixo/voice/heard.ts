// What becomes of an utterance: a button's press, an order to IXO, a rendering into the other language, or words in the box.
import { forbidsSending, isOrderTo } from '#ixo/rules/orders.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { pause } from '#page/waiting/pause.ts';
import { h } from '#ui/h.ts';
import { field, write } from '../box.ts';
import { chat, conversation } from '../given.ts';
import { TALK_KEY } from '../keys.ts';
import { choose, learnFromAnswer, nameOf } from '../languages.ts';
import { polishWith } from '../polish-bar.ts';
import { rewrite } from '../rewrite.ts';
import type { CommandAnswer, InterpretAnswer } from '../rules/records.ts';
import { orderIn, polishIn } from '../rules/spoken.ts';
import { search } from '../search/results.ts';
import { assist, samples, serverStatus } from '../server.ts';
import { note } from '../status.ts';
import { isHearing, listen, stopListening, turn } from './ears.ts';
import { insert } from './insert.ts';
import { say } from './say.ts';

export const talk = h('input', {
  type: 'checkbox',
  'data-interpret': 'talk',
  checked: recall(TALK_KEY) === '1',
  onchange: () => remember(TALK_KEY, talk.checked ? '1' : ''),
});

/** One after another, each with all that it brings about. */
let turns: Promise<unknown> = Promise.resolve();
/** Of all that was said, in its order, whether it takes back what came before. After an order to send comes the next message, or a "no wait". */
const takesBack: boolean[] = [];

export function heard(words: string): void {
  const spoken = words.trim();
  if (!spoken) return;
  const place = conversation();
  const order = orderIn(spoken);
  // "IXO, stop" only ends the listening.
  const at = takesBack.push(forbidsSending(order ?? spoken) || (order === undefined && isOrderTo('stop', spoken)));
  const isTakenBack = (): boolean => takesBack.includes(true, at);
  const polish = !isHearing('interpret') && field().value.trim() ? polishIn(spoken) : undefined;
  turns = turns.then(async () => {
    // Said in another chat.
    if (place !== conversation()) return;
    try {
      if (polish) await polishWith(polish);
      else if (order !== undefined) await obey(order, isTakenBack);
      else if (isHearing('interpret')) await interpret(spoken);
      else insert(spoken);
    } catch (failure) {
      note((failure as Error).message, { kind: 'failed' });
    }
  });
}

const askAbout = <Answer>(task: 'interpret' | 'command', text: string): Promise<Answer> =>
  assist<Answer>({ task, text, mine: nameOf('mine'), other: nameOf('other'), ...samples() });

async function interpret(words: string): Promise<void> {
  const place = conversation();
  note(`Heard: ${words}`);
  const { text, from = '', into = '' } = await askAbout<InterpretAnswer>('interpret', words);
  if (place !== conversation()) return;
  learnFromAnswer([from, into].find((name) => name && name !== nameOf('mine')));
  note(`${words} → ${text}`);
  insert(text);
  if (talk.checked) await say(text, into);
  // Who was spoken to answers.
  const next = into && into === nameOf('other') ? 'other' : 'mine';
  if (isHearing('interpret') && turn && turn !== next) await listen('interpret', { again: true, speaker: next });
}

async function obey(order: string, isTakenBack: () => boolean): Promise<void> {
  if (!order) return note('Yes? Say what IXO should do.');
  if (forbidsSending(order)) return note('Fine. Everything stays as it is.');
  const place = conversation();
  const written = field().value;
  if (!(await serverStatus()).text) {
    insert(order);
    return note("IXO's AI is not connected on this server yet - written as said.");
  }
  const { action, language, other, query, text } = await askAbout<CommandAnswer>('command', order);
  if (place !== conversation()) return;
  if (action === 'interpret') {
    if (language && other) {
      choose('mine', language);
      choose('other', other);
    } else if (language) choose('other', language);
    // Whoever has switched the microphone off meanwhile keeps it off.
    if (isHearing('dictate') || isHearing('interpret')) await listen('interpret', { again: true });
    return;
  }
  // Whatever the answer wants: only the person's own order sends, ends or changes anything.
  const isOrdered = !action || action === 'search' || isOrderTo(action, order) || (action === 'improve' && isOrderTo('change', order));
  if (!isOrdered) return note(`Say “IXO, ${action}”, and he does it.`);
  if (language) choose('other', language);
  if (action === 'translate' || action === 'improve') await rewrite(action);
  else if (action === 'search') await search(query || order);
  else if (action === 'stop') stopListening('IXO stopped listening.');
  else if (action !== 'send') insert(text || order);
  else if (isTakenBack()) note('Nothing was sent.');
  else if (written.trim()) await sendAsOrdered(written);
}

/** What was said or typed since the order stays in the box. */
async function sendAsOrdered(written: string): Promise<void> {
  const now = field().value;
  if (!now.startsWith(written) || forbidsSending(now.slice(written.length)))
    return note('Nothing was sent, since the message has changed meanwhile.');
  const added = now.slice(written.length);
  if (added) write(written);
  chat.sendWritten();
  // The messenger has taken the words by then, or says itself why it hasn't.
  await pause(0);
  const isTaken = field().value !== written;
  insert(added.trimStart());
  if (isTaken) note('Sent.');
}
