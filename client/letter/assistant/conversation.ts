// The letter's own conversation with the assistant. He stands on the page and says its lines; what is typed into him comes here while the
// letter is in front.
import type { IxoCommandReply, IxoCommandRequest, IxoTurn } from '#ixo/rules/records.ts';
import { ANSWERED_WITHIN_MS, HISTORY_LENGTH } from '#ixo/rules/records.ts';
import { api } from '#page/asking/api.ts';
import { changeIxoVoice, forgetUnheard, sayThroughIxo } from '#page/drawing/ixo-figure.ts';
import { state as page } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { currentLetterMailbox, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import type { LetterAction } from '../rules/action-texts.ts';
import type { OwnWords } from '../rules/letter-orders.ts';
import { setLetterActionStatus, setLetterWorking } from '../status.ts';

let history: IxoTurn[] = [];
/** What the person said last themselves: he acts on nothing else. */
let own: OwnWords = { said: '', question: '' };
let isBusy = false;
/** For which mailbox he has said good day. */
let greeted: string | undefined;

/** Carries out what he asks for; the actions say how. */
let act: (action: LetterAction, profile: string, own: OwnWords, isWanted: () => boolean) => Promise<void> = async () => {};
export function onLetterAction(carryOut: typeof act): void {
  act = carryOut;
}

function appendLetterIxoMessage(text: string, speaker: 'ixo' | 'user' = 'ixo'): void {
  const log = $('#letterIxoLog');
  log.append(h('p', { class: `letter-ixo-message letter-ixo-message-${speaker}` }, text));
  log.scrollTop = log.scrollHeight;
  if (speaker === 'ixo') sayThroughIxo(text);
}

/** He asks, and the next turn answers. */
export function askInLetter(question: string): void {
  history = [...history, { role: 'assistant', content: question } satisfies IxoTurn].slice(-HISTORY_LENGTH);
  appendLetterIxoMessage(question);
}

/** Once for each mailbox and letter. */
export function greetLetterIxo(): void {
  const profile = letterProfile();
  if (!currentLetterMailbox() || greeted === profile) return;
  // What was said about another mailbox's letter is nobody else's business.
  clearConversation();
  greeted = profile;
  const first = page.identity?.name?.split(' ')[0];
  const question = "What type of letter do you need today? Tell me who it's for and what it should say, and I'll take it from there.";
  appendLetterIxoMessage(`Good day${first ? `, ${first}` : ''}. ${question}`);
}

function clearConversation(): void {
  history = [];
  forgetUnheard();
  $('#letterIxoLog').replaceChildren();
}

/** Another letter is talked about from the beginning. A greeting that nobody has answered stands for it too. */
export function forgetLetterConversation(): void {
  if ($('#letterIxoLog').childElementCount > 1) clearConversation();
}

export function beginLetterConversation(): void {
  greeted = undefined;
  greetLetterIxo();
}

/** False when nothing was sent. A silent turn tells him what came of an action. */
export async function submitLetterIxoMessage(text: string, { silent = false } = {}): Promise<boolean> {
  const message = text.trim();
  if (!message || isBusy) return false;
  const mailbox = requireLetterMailbox('talk to Z.U.N.T about this letter');
  if (!mailbox) return false;
  const { id: profile } = mailbox;
  /** What is said belongs to the letter that it was said about. */
  const isWanted = sameLetter();
  if (!silent) {
    own = { said: message, question: history.findLast(({ role }) => role === 'assistant')?.content ?? '' };
    appendLetterIxoMessage(message, 'user');
  }
  const ordered = own;
  setWaiting(true);
  setLetterWorking('Z.U.N.T is thinking...');
  let action: LetterAction | undefined;
  try {
    const body = JSON.stringify({ message, history, mode: 'letter', profile } satisfies IxoCommandRequest);
    const answer = await api<IxoCommandReply>('/api/ixo/command', {
      method: 'POST',
      body,
      signal: AbortSignal.timeout(ANSWERED_WITHIN_MS),
    });
    if (!isWanted()) return true;
    const turns: IxoTurn[] = [
      { role: 'user', content: message },
      { role: 'assistant', content: answer.reply },
    ];
    history = [...history, ...turns].slice(-HISTORY_LENGTH);
    if (answer.voiceAction) changeIxoVoice();
    appendLetterIxoMessage(answer.reply);
    setLetterActionStatus('');
    action = answer.letterAction;
  } catch (failure) {
    if (!isWanted()) return true;
    const reason = (failure as Error).message;
    appendLetterIxoMessage(`I couldn't do that: ${reason}`);
    setLetterActionStatus(`Z.U.N.T could not complete this instruction: ${reason}`, true);
  } finally {
    setWaiting(false);
  }
  if (action) await act(action, profile, ordered, isWanted);
  return true;
}

function setWaiting(waiting: boolean): void {
  isBusy = waiting;
  const isClosed = waiting || !currentLetterMailbox();
  $('#letterIxoInput').disabled = isClosed;
  $('#letterIxoSend').disabled = isClosed;
}
