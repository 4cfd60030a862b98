import { expect, test } from 'vitest';
import { REWRITINGS } from '#chat-ixo/rules/records.ts';
import { DRAFT_ACTIONS } from '#page/rules/zunt-draft.ts';
import { inThreadFor } from './base/heavy-work/in-thread.ts';
import { interpreted, languagesOf, ordered, rewritten } from './chat-ixo/words.ts';
import { answerTo } from './ixo/answers.ts';
import { drafted, greetingCard } from './letters/drafting.ts';
import { testPlatform } from './platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');

/** What patterns begin to read again and again. */
const SHAPES = [
  ' ',
  '\n',
  'a',
  '.',
  '1',
  ', ',
  'to ',
  'ask ',
  ' and ',
  'call ',
  '<img',
  '"',
  'write a ',
  "'s ",
  ': ',
  'a@',
  'Dear a,\n',
  'a ',
];
const LENGTH = 200_000;

/** Its beginning, and its end, on which they give up. */
const ends = (long: string, length: number, end: string): string => long.slice(0, length - end.length) + end;

/** Each shape, from the beginning on and behind a word. The texts end in a sign, in ".b", and in one of the other shapes. */
const texts = SHAPES.flatMap((shape, place) =>
  ['#', '.b', SHAPES[(place * 7 + 1) % SHAPES.length]!].flatMap((end) =>
    ['', 'x'].map((first) => ({ shape: first + shape, end, long: first + shape.repeat(LENGTH / shape.length) })),
  ),
);

const MOST_MS = 700;
async function isQuick(what: object, work: () => unknown): Promise<void> {
  // Its own work alone: on a busy machine the clock also counts everybody else's.
  const begun = process.cpuUsage();
  await work();
  const { user, system } = process.cpuUsage(begun);
  const took = (user + system) / 1000;
  expect({ ...what, isQuick: took < MOST_MS || took }).toEqual({ ...what, isQuick: true });
}

const history = (content: string) => [
  { role: 'user' as const, content },
  { role: 'assistant' as const, content: `I found ${content}` },
];
const ASKED = { area: '/', members: [], articles: [], names: ['mia'] };
const command = (mode: string) => (long: string, end: string) => {
  const [message, pageContext] = [ends(long, 20_000, end), { subject: 'x', bodyHtml: long + end, body: long + end }];
  answerTo({ ...ASKED, mode, message, history: history(message), pageContext });
  answerTo({ ...ASKED, mode, message: 'make it shorter', history: [], pageContext });
  answerTo({ ...ASKED, mode, message: 'make it more formal', history: [], pageContext });
};
const SAMPLES = { style: [], heard: [] };

const readers: (readonly [what: string, read: (long: string, end: string) => unknown])[] = [
  ...['guide', 'assistant', 'compose', 'team-message', 'letter', 'contact'].map((mode) => [mode, command(mode)] as const),
  ...DRAFT_ACTIONS.map(
    (action) =>
      [
        `draft: ${action}`,
        (long: string, end: string) => {
          drafted({ action, prompt: ends(long, 20_000, end), context: long + end, format: 'business-letter' }, 'Anna');
          drafted({ action, prompt: 'make it shorter', context: `Dear Ann,\n${long}${end}`, format: '' }, 'Anna');
        },
      ] as const,
  ),
  ['a card', (long, end) => greetingCard(ends(long, 20_000, end), 'Anna')],
  ['languages', (long, end) => languagesOf({ style: [long + end], heard: [] })],
  ['what was heard', (long, end) => interpreted({ text: ends(long, 20_000, end), mine: '', other: '' })],
  ['an order', (long, end) => ordered(ends(long, 20_000, end))],
  ...REWRITINGS.map(
    (task) => [task, (long: string, end: string) => rewritten({ task, text: ends(long, 20_000, end), language: '', ...SAMPLES })] as const,
  ),
];
test.each(readers)(
  '200 KB of whatever is written are read in one go: %s',
  async (_, read) => {
    for (const { shape, end, long } of texts) await isQuick({ shape, end }, () => read(long, end));
  },
  60_000,
);

const mail = { profile: 'member', to: 'second@zunt.example', subject: 'x' };
test.each<[path: string, body: (long: string) => object]>([
  ['/api/messages', (body) => ({ profile: 'member', target: 'direct:second', body, clientMessageId: '' })],
  ['/api/mail/draft', (long) => ({ ...mail, bodyHtml: `<p>${long}</p>`, body: long })],
  ['/api/mail/send', (long) => ({ ...mail, bodyHtml: `<p>${long}</p>`, body: long, confirmation: 'SEND MAIL' })],
])(
  '%s takes them too',
  async (path, body) => {
    for (const { shape, end, long } of texts.filter((text) => text.end === '#'))
      await isQuick({ shape, end }, async () => expect((await anna.post(path, body(long + end))).status).toBeLessThan(500));
  },
  60_000,
);

test('what takes longer all the same is ended, and holds up nobody', async () => {
  const endless = new URL('data:text/javascript,export const read = () => { for (;;); }');
  expect(await inThreadFor(200, endless, 'read')).toBeUndefined();
  const letter = { action: 'shorten', prompt: 'x', context: `One. Two.\n${'A word. '.repeat(10_000)}`, format: '', profile: 'member' };
  expect((await anna.post('/api/zunt/draft', letter)).body.paragraphs[0]).toBe('One.');
});
