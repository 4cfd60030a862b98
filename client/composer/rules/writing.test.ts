import { expect, test } from 'vitest';
import { answerSubject, quoteHead } from './answering.ts';
import { placed } from './placing.ts';
import { readHistory, withPeople } from './recipient-history.ts';
import type { ComposeMode } from './records.ts';

test.each<[ComposeMode, string, string]>([
  ['reply', 'RE: Hi', 'RE: Hi'],
  ['replyAll', 'Hi', 'Re: Hi'],
  ['forward', 'RE: Hi', 'Fwd: RE: Hi'],
  ['forward', 'FWD: Hi', 'FWD: Hi'],
])('a %s to %j is called %j', (mode, subject, called) => expect(answerSubject(mode, subject)).toBe(called));

test('a quote names only what is known', () => {
  const write = {
    people: (people: readonly { address: string }[]) => people.map(({ address }) => address).join(),
    date: (date: string) => date,
  };
  const message = { to: [], subject: 'Hi', receivedAt: '', sentAt: '2 May' };
  expect(quoteHead({ ...message, from: { address: 'a@b.example' } }, write)).toEqual(['From: a@b.example', 'Date: 2 May', 'Subject: Hi']);
});

test('the composer never leaves the screen and never gets too small to write in', () => {
  const view = { width: 1280, height: 900 };
  expect(placed(view, { left: 0, top: 0, width: 500, height: 300 })).toEqual({ left: 16, top: 16, width: 760, height: 420 });
  expect(placed(view, { left: 900, top: 900, width: 3000, height: 500 })).toEqual({ left: 16, top: 384, width: 1248, height: 500 });
});

test('the history keeps the newest thousand, each with the name it had', () => {
  const old = Array.from({ length: 1000 }, (_, index) => ({ address: `p${index}@x.example`, name: `P${index}`, seen: 1000 - index }));
  const history = withPeople(
    old,
    [{ address: ' P5@X.example ' }, { address: 'new@x.example', name: 'N'.repeat(200) }, { address: 'none' }],
    5000,
  );
  expect(history).toHaveLength(1000);
  expect(history.slice(0, 2)).toEqual([
    { address: 'p5@x.example', name: 'P5', seen: 5000 },
    { address: 'new@x.example', name: 'N'.repeat(150), seen: 5000 },
  ]);
  expect(history.at(-1)!.address).toBe('p998@x.example');
  expect([readHistory('{'), readHistory('{"a":1}'), readHistory('[null,{"address":"x"},{"address":"a@b.example"}]')]).toEqual([
    [],
    [],
    [{ address: 'a@b.example' }],
  ]);
});
