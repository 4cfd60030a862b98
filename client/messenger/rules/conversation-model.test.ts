/*
 * Checks how a conversation in memory is put together from pages, and how its messages are then
 * grouped into bubbles. Numbered messages a minute apart stand for the server's pages, and a
 * conversation is compared as its ids in order with its `more` flag. Three starting states are
 * built once and shared, which works because the model's functions return new conversations and
 * leave the given one as it was.
 */
import { expect, test } from 'vitest';
import { type Conversation, messagesOf, NO_CONVERSATION, runsOf, withLatest, withMessage, withPageBefore } from './conversation-model.ts';
import { message, picture } from './message.fixture.ts';
import type { ChatMessage } from './records.ts';

/** Messages sent a minute after each other, named by their number. */
const sent = (from: number, to: number): ChatMessage[] =>
  Array.from({ length: to - from + 1 }, (_, index) =>
    message(String(from + index), { sentAt: new Date(Date.UTC(2026, 4, 4, 0, from + index)).toISOString() }),
  );
const read = (before: Conversation, latest: ChatMessage[], more: boolean, key = 'a') => withLatest(before, { key, latest, more });
const told = (conversation: Conversation) => [
  messagesOf(conversation)
    .map(({ id }) => id)
    .join(' '),
  conversation.more,
];

const opened = read(NO_CONVERSATION, sent(5, 8), true);
/**
 * Holds 1 to 4 as older and 5 to 8 as latest, with nothing left on the server before them.
 */
const scrolled = withPageBefore(opened, { messages: sent(1, 4), more: false });
const short = read(NO_CONVERSATION, sent(1, 4), false);

// A new page continues the old one only if the key is the same, `more` is true and an id is
// shared. So 6 to 9 after 5 to 8 moves 5 to the older ones, while 20 to 23 shares nothing and
// drops all before it. With `more` false the page is the whole conversation, so a missing 1 was
// deleted, not pushed out.
test.each([
  ['a message pushed out of the page stays', read(opened, sent(6, 9), true), ['5 6 7 8 9', true]],
  ['older pages stay', read(scrolled, sent(7, 10), true), ['1 2 3 4 5 6 7 8 9 10', false]],
  ['the first page outgrown leaves nothing before it', read(short, sent(2, 5), true), ['1 2 3 4 5', false]],
  ['a gap is left for the server to fill', read(scrolled, sent(20, 23), true), ['20 21 22 23', true]],
  ['what the server no longer has is gone', read(short, sent(2, 4), false), ['2 3 4', false]],
  ['another conversation starts afresh', read(scrolled, sent(6, 9), true, 'b'), ['6 7 8 9', true]],
  ['nothing stands twice', withPageBefore(opened, { messages: sent(3, 6), more: true }), ['3 4 5 6 7 8', true]],
  ['a message further up is taken out', withMessage(scrolled, '2', undefined), ['1 3 4 5 6 7 8', false]],
])('%s', (_, conversation, expected) => expect(told(conversation)).toEqual(expected));

test('a changed message is changed wherever it stands', () => {
  const changed = withMessage(scrolled, '2', message('2', { body: 'New words' }));
  expect(messagesOf(changed).map(({ body }) => body)).toEqual(['1', 'New words', '3', '4', '5', '6', '7', '8']);
});

test('pictures sent one after the other make one bubble where albums are wanted', () => {
  const at = (minute: number) => ({ sentAt: new Date(2026, 4, 4, 10, minute).toISOString() });
  // A picture is measured against the last one in its group, so 7 joins after 3, while 20 comes 13
  // minutes after 7 and starts anew.
  const pictures = [0, 3, 7, 20].map((minute) => picture(String(minute), at(minute)));
  const groups = (messages: ChatMessage[], albums = true) =>
    runsOf(messages, albums).map((run) => run.messages.map(({ id }) => id).join(' '));
  expect(groups(pictures)).toEqual(['0 3 7', '20']);
  expect(groups(pictures, false)).toEqual(['0', '3', '7', '20']);
  // A reaction keeps a picture alone, and the next one cannot join it either, because the first of
  // a group must be plain too.
  expect(groups([pictures[0]!, picture('3', { ...at(3), reactions: { a: '👍' } }), pictures[2]!])).toEqual(['0', '3', '7']);
});

test('a bubble knows whether its sender and its day go on', () => {
  // Local time, since days are split at the reader's midnight; ten o'clock keeps the cases on
  // their day in any time zone.
  const on = (id: string, day: number, senderProfileId: string) =>
    message(id, { senderProfileId, sentAt: new Date(2026, 4, day, 10).toISOString() });
  const marks = runsOf([on('a', 4, 'x'), on('b', 4, 'x'), on('c', 4, 'y'), on('d', 5, 'y')], false).map(
    ({ key, startsDay, startsTurn, endsTurn }) => `${key}${startsDay ? ' day' : ''}${startsTurn ? ' start' : ''}${endsTurn ? ' end' : ''}`,
  );
  // `c` and `d` have the same sender, yet the new day ends one turn and starts the next.
  expect(marks).toEqual(['a day start', 'b end', 'c start end', 'd day start end']);
});
