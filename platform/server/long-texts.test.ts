import { expect, test } from 'vitest';
import { testPlatform } from './platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');

/** What patterns begin to read again and again. */
const SHAPES = [' ', '\n', 'a', '.', '1', ', ', 'to ', 'ask ', ' and ', 'call ', '<img', '"', 'write a ', "'s ", ': ', 'a@', 'Dear a,\n'];
const LENGTH = 200_000;

/** Its beginning, and the last sign, on which they give up. */
const ends = (long: string, length: number): string => long.slice(0, length - 1) + long.at(-1);

const history = (content: string) => [
  { role: 'user', content },
  { role: 'assistant', content: `I found ${content}` },
];
const command = (mode: string) => (long: string) => [
  { message: long, mode },
  { message: ends(long, 19_000), mode, history: history(ends(long, 19_000)), area: '/' },
  { message: 'make it shorter and more formal', mode, pageContext: { subject: 'x', bodyHtml: long, body: long } },
];
const draft = (action: string) => (long: string) => [
  { action, prompt: ends(long, 20_000), context: long, format: 'business-letter', profile: 'member' },
  { action, prompt: 'make it shorter', context: `Dear Ann,\n${long}`, format: '', profile: 'member' },
];
const mail = { profile: 'member', to: 'second@zunt.example', subject: 'x' };

test.each<[path: string, what: string, bodies: (long: string) => object[]]>([
  ...['guide', 'assistant', 'compose', 'team-message', 'letter', 'contact'].map(
    (mode) => ['/api/ixo/command', mode, command(mode)] as [string, string, (long: string) => object[]],
  ),
  ...['draft', 'improve', 'formalize', 'shorten', 'reply', 'search'].map(
    (action) => ['/api/zunt/draft', action, draft(action)] as [string, string, (long: string) => object[]],
  ),
  ['/api/zunt/greeting-card', 'a card', (long) => [{ prompt: ends(long, 20_000) }]],
  ...['languages', 'interpret', 'command', 'improve', 'rewrite', 'translate'].map(
    (task) =>
      ['/api/chat-ixo/assist', task, (text: string) => [{ task, text: ends(text, 20_000) }]] as [
        string,
        string,
        (long: string) => object[],
      ],
  ),
  ['/api/messages', 'a message', (body) => [{ profile: 'member', target: 'direct:second', body, clientMessageId: '' }]],
  ['/api/mail/draft', 'a draft', (long) => [{ ...mail, bodyHtml: `<p>${long}</p>`, body: long }]],
  ['/api/mail/send', 'a mail', (long) => [{ ...mail, bodyHtml: `<p>${long}</p>`, body: long, confirmation: 'SEND MAIL' }]],
])(
  '%s reads 200 KB of whatever is written in one go: %s',
  async (path, _, bodies) => {
    for (const shape of [...SHAPES, ...SHAPES.map((one) => `x${one}`)]) {
      // Once from the beginning on, once behind a word.
      const [first, again] = shape.startsWith('x') ? ['x', shape.slice(1)] : ['', shape];
      for (const body of bodies(`${first}${again.repeat(LENGTH / again.length)}#`)) {
        const begun = performance.now();
        const { status } = await anna.post(path, body);
        const took = performance.now() - begun;
        expect({ shape, status, isQuick: took < 700 || took }).toEqual({
          shape,
          status: expect.toSatisfy((one: number) => one < 500),
          isQuick: true,
        });
      }
    }
  },
  60_000,
);
