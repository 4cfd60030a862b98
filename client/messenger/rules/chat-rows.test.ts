/*
 * Checks the rows of the chat list by calling the functions of `chat-rows.ts` directly with small
 * made-up records. One message and one call, three seconds apart, are shared by the cases, which
 * override just the fields they are about. The list cases do the same with one set of sources and
 * join the resulting keys into a string, so that membership and order are compared at once.
 */
import { expect, test } from 'vitest';
import { countText, lastWords, shownChats, waitingElsewhere } from './chat-rows.ts';
import type { CallLogEntry, ChatEntry, LatestMessage } from './records.ts';

const last = (more: Partial<LatestMessage> = {}): LatestMessage => ({
  sentAt: '2026-05-04T10:00:03Z',
  kind: 'message',
  own: false,
  sender: 'marta.keller@zunt.example',
  senderProfileId: 'marta',
  text: ' Hello\nthere ',
  unread: 0,
  online: false,
  often: 0,
  ...more,
});
const call: CallLogEntry = { id: 'c', key: 'direct:marta', at: '2026-05-04T10:00:00Z', missed: true, audio: true };
/**
 * For a profile other than `jonas` there is no name, so the row falls back to the part of the
 * sender's address before the @.
 */
const names = (profile: string) => (profile === 'jonas' ? 'Jonas the builder' : undefined);

// The call is logged at 10:00:00. A message of kind `call` belongs to it when less than 5000 ms
// away: 10:00:03 does, 10:00:05 is exactly 5000 ms off and does not. Against other kinds the call
// wins unless it is older. An unreadable time gives NaN, which fails both comparisons, so the text
// is shown.
test.each<[string, string, Partial<LatestMessage>, Partial<CallLogEntry> | undefined, string]>([
  ['a missed call with its message', 'direct:marta', { kind: 'call' }, {}, 'Missed voice call'],
  ['a text after it', 'direct:marta', { sentAt: '2026-05-04T10:00:10Z' }, {}, 'Hello\nthere'],
  ['a missed call after the last text', 'direct:marta', { sentAt: '2026-05-04T09:00:00Z' }, { audio: false }, 'Missed video call'],
  ['the message of another call', 'direct:marta', { kind: 'call', sentAt: '2026-05-04T10:00:05Z' }, {}, 'Hello\nthere'],
  ['an answered call', 'direct:marta', { kind: 'call' }, { missed: false }, 'Hello\nthere'],
  ['a time that cannot be read', 'direct:marta', { sentAt: 'soon' }, {}, 'Hello\nthere'],
  ['a text in a group', 'group:g', {}, undefined, 'marta.keller: Hello\nthere'],
  ['one of somebody with a nickname', 'group:g', { senderProfileId: 'jonas' }, undefined, 'Jonas: Hello\nthere'],
  ['one’s own', 'group:g', { own: true }, undefined, 'You: Hello\nthere'],
  ['one that was taken back', 'group:g', { own: true, kind: 'deleted' }, undefined, 'Hello\nthere'],
])('%s is told in the row', (_, key, message, missed, text) =>
  expect(lastWords(key, last(message), missed && { ...call, ...missed }, names).text).toBe(text),
);

const entry = (key: string): ChatEntry => ({ key, kind: 'member', name: key, nickname: '', detail: '' });
const sources = {
  entries: ['a', 'b', 'c', 'd'].map(entry),
  latest: { a: last(), b: last({ sentAt: '2026-05-05' }) },
  pins: ['c'],
  archived: [] as string[],
  showArchived: false,
  needle: '',
  matches: ({ name }: ChatEntry, needle: string) => name.includes(needle),
};
// The pinned `c` leads, then `b`, whose 5 May is later than `a` on the 4th; `d` has neither
// message nor pin. `gone` is archived but not among the entries, so the count stays 1. An unsent
// text lets `d` in without a time, which sorts as -1 and puts it last.
test.each([
  ['who was written with or is pinned', {}, 'cba', 0],
  ['nobody, when nothing was written', { latest: {}, pins: [] }, '', 0],
  ['the others beside archived chats', { archived: ['b'] }, 'ca', 1],
  ['archived chats alone', { archived: ['b', 'gone'], showArchived: true }, 'b', 1],
  ['the others again when none is archived any more', { showArchived: true }, 'cba', 0],
  ['everybody who is found, archived or not', { archived: ['b'], needle: 'b' }, 'b', 1],
  ['somebody whose first message was not sent', { left: new Map([['d', 'Hello']]) }, 'cbad', 0],
  ['people never written with, when they are searched', { needle: 'd' }, 'd', 0],
])('the list shows %s', (_, more, keys, archivedCount) => {
  const shown = shownChats({ ...sources, ...more });
  expect([shown.chats.map(({ entry: { key } }) => key).join(''), shown.archivedCount]).toEqual([keys, archivedCount]);
});

test('more than 99 messages are not counted, and those of the open chat do not wait', () => {
  expect([countText(99), countText(100)]).toEqual(['99', '99+']);
  // Together they make 100, one past the limit: leaving out `b` gives 60, leaving out nobody 99+,
  // leaving out `a` 40.
  const latest = { a: last({ unread: 60 }), b: last({ unread: 40 }) };
  expect(['b', undefined, 'a'].map((open) => waitingElsewhere(latest, open))).toEqual(['60', '99+', '40']);
  expect(waitingElsewhere({ a: last({ unread: 3 }) }, 'a')).toBe('');
});
