import { expect, test } from 'vitest';
import { askAgainUntilWhole } from './ask-again.ts';
import { COLUMN_GRIPS, readWidth, settledWidth } from './columns.ts';
import { filterMessages } from './filter.ts';
import { mergeLists, reachOfAll, threadCounts } from './merge.ts';
import { listSizes } from './paging.ts';
import type { MailSummary } from './records.ts';
import { secondClicks } from './second-click.ts';

const mail = (id: string, more: Partial<MailSummary> = {}): MailSummary => ({
  id,
  subject: '',
  preview: '',
  to: [],
  cc: [],
  bcc: [],
  receivedAt: '',
  sentAt: '',
  isRead: true,
  hasAttachments: false,
  importance: 'normal',
  ...more,
});
const at = (hour: number) => `2026-05-04T${hour}:00:00Z`;

test('mailboxes join newest first; a message that two hold belongs to the first, one without a date comes last', () => {
  const merged = mergeLists([
    { mailbox: { id: 'A', mailbox: 'a@zunt.example' }, messages: [mail('1', { receivedAt: at(10) }), mail('2', { receivedAt: 'soon' })] },
    {
      mailbox: { id: 'B' },
      messages: [mail('1', { receivedAt: at(10) }), mail('3', { sentAt: at(11) }), mail('4'), mail('5', { receivedAt: at(10) })],
    },
  ]);
  expect(merged.map(({ id, profile }) => id + profile)).toEqual(['3B', '1A', '5B', '2A', '4B']);
  expect(merged[1]!.mailbox).toBe('a@zunt.example');
});

test('a list of several mailboxes ends where one that has more was read to', () => {
  const on = (day: number) => mail(String(day), { receivedAt: `2026-05-${String(day).padStart(2, '0')}T10:00:00Z` });
  const busy = { mailbox: { id: 'A' }, messages: [on(20), on(18)] };
  const quiet = { mailbox: { id: 'B' }, messages: [on(19), on(3)] };
  const seen = (lists: (typeof busy)[], top: number) => {
    const { shown, later } = reachOfAll(mergeLists(lists), lists, top);
    return [shown, later].map((part) => part.map(({ id }) => id).join());
  };
  expect(seen([busy, { ...quiet, messages: [on(3)] }], 2)).toEqual(['20,18', '3']);
  expect(seen([busy, quiet], 3)).toEqual(['20,19,18,3', '']);
});

test('conversations are counted, messages without one are not', () => {
  const counts = threadCounts([mail('1', { conversationId: 'x' }), mail('2'), mail('3', { conversationId: 'x' }), mail('4')]);
  expect([...counts]).toEqual([['x', 2]]);
});

test.each([
  ['  MÜLLER ', ['1']],
  ['anna <anna@', ['2']],
  ['lease draft', ['1']],
  ['müller lease', ['1']],
  ['cc@x.example', []],
  ['', ['1', '2']],
])('the filter %j shows %j', (typed, ids) => {
  const messages = [
    mail('1', { subject: 'Lease', preview: 'draft', from: { name: 'Jörg Müller', address: 'j@x.example' } }),
    mail('2', { to: [{ name: 'Anna', address: 'anna@x.example' }], cc: [{ address: 'cc@x.example' }] }),
  ];
  expect(filterMessages(messages, typed).map(({ id }) => id)).toEqual(ids);
});

test('a list keeps its size while it is the one shown', () => {
  const sizes = listSizes();
  expect([sizes.of('all|inbox'), sizes.grow('all|inbox'), sizes.of('all|inbox'), sizes.of('all|sent'), sizes.of('all|inbox')]).toEqual([
    60, 120, 120, 60, 60,
  ]);
});

/** Runs the questions on a clock of its own, for 100 s or until the folder is left. */
async function askedAt(answers: (number | 'none' | 'whole')[], leftAfter = 100): Promise<{ times: number[]; taken: number }> {
  let now = 0;
  let taken = 0;
  const times: number[] = [];
  await askAgainUntilWhole({
    ask: async () => {
      times.push(now);
      const answer = answers.shift();
      if (answer === 'none') throw new TypeError('no answer');
      return { incomplete: answer !== 'whole' };
    },
    current: () => now <= leftAfter,
    take: () => void taken++,
    wait: async (milliseconds) => {
      now += milliseconds / 1000;
    },
  });
  return { times, taken };
}

test('an unfinished folder is asked again ever more slowly, until it is whole or left', async () => {
  expect(await askedAt([])).toEqual({ times: [2, 7, 17, 37, 67, 97], taken: 6 });
  expect(await askedAt(['none', 1, 'whole', 1])).toEqual({ times: [2, 7, 17], taken: 2 });
  expect(await askedAt([], 10)).toEqual({ times: [2, 7], taken: 2 });
});

test('a second click is one on the same message within 450 ms', () => {
  const second = secondClicks();
  const clicks: [string, number][] = [
    ['a', 0],
    ['a', 449],
    ['a', 500],
    ['a', 950],
    ['b', 1000],
    ['a', 1100],
  ];
  expect(clicks.map(([id, time]) => second(id, time))).toEqual([false, true, false, false, false, false]);
});

const [folders, list] = COLUMN_GRIPS as [(typeof COLUMN_GRIPS)[0], (typeof COLUMN_GRIPS)[0]];
test.each([
  [folders, 400, 1200, 360],
  [folders, 55, 1200, 0],
  [list, 700, 900, 620],
  [list, 119, 900, 0],
  [list, 300.4, 900, 300],
  [list, 400, 200, 0],
])('$name, made %i wide in a view of %i, rests at %i', (grip, width, view, rest) => expect(settledWidth(grip, width, view)).toBe(rest));

test('a kept width that cannot be read is none', () => {
  expect(['0', '250', '', null, '-4', 'wide', 'Infinity'].map(readWidth)).toEqual([
    0,
    250,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
