/*
 * Checks what is said about messages and chats in words, without drawing anything: ownership,
 * receipts, quotes, albums, file addresses, times and status lines. Messages come from a shared
 * fixture, and each case overrides only the fields it is about, so the fixture's own sender,
 * sending time and body matter to many results. Dates that depend on the calendar day are built
 * from local parts, which keeps the results the same in any time zone.
 */
import { expect, test } from 'vitest';
import { clock, dayName, minutes, rowTime, seenText } from './chat-times.ts';
import { message, picture } from './message.fixture.ts';
import {
  dataFile,
  inRun,
  isEditable,
  mediaAddress,
  own,
  pictureOnly,
  plainOf,
  quotedWords,
  reactionWords,
  senderColour,
  spokenWords,
  tickOf,
} from './message-text.ts';
import type { ChatMessage, MeetingInvitation } from './records.ts';
import { memberNames, statusLine } from './status-line.ts';

/**
 * The reader in the tests of ownership and editing: one person, working as one mailbox.
 */
const jonas = { identity: { id: 'person-1' }, profile: 'jonas' };

// The sum starts at 7, so an empty key takes colour 7. For `abc` it runs 314, 9832, 5701, and the
// last digit picks colour 1. Changing the start, the factor or the order of colours would recolour
// existing members.
test.each([
  ['abc', '#c0306b'],
  ['', '#2e7d32'],
])('the colour of %j is %s', (key, colour) => expect(senderColour(key)).toBe(colour));

test('a message is one’s own by person or by mailbox', () => {
  const by = (senderId: string, senderProfileId: string) => own({ senderId, senderProfileId }, jonas);
  expect([by('person-1', 'other'), by('other', 'jonas'), by('other', 'other')]).toEqual([true, true, false]);
  // A reader without an identity can own a message only through the mailbox; an empty sender id
  // must not match the missing one.
  expect(own({ senderId: '', senderProfileId: 'x' }, { profile: 'jonas' })).toBe(false);
});

// The fixture's message is sent at 10:00, so a receipt of that very moment already counts. In the
// second case the reading came a minute too early, and only the delivery covers the message.
test.each([
  [{}, 'sent'],
  [{ delivered: '2026-05-04T10:05:00Z', read: '2026-05-04T09:59:00Z' }, 'delivered'],
  [{ read: '2026-05-04T10:00:00Z' }, 'read'],
])('receipts %j make it %s', (receipts, tick) => expect(tickOf(message('m'), receipts)).toBe(tick));

const invitations = new Map([['i1', { title: 'Key handover', when: 'Wednesday, 10:00 https://x.example' } as MeetingInvitation]]);
// An address goes together with the space before it, so one space remains between the words. Where
// nothing is left, the quote falls back to attachment, kind, then `Link`. An unknown invitation
// gives only the first line of its body. With two kinds, the order of the table of kinds decides,
// and the sticker stands before the card.
test.each<[string, Partial<ChatMessage>, string, string]>([
  ['words with an address', { body: 'See https://zunt.example/a?b=1 now' }, 'See now', 'See now'],
  ['an address alone', { body: 'https://zunt.example' }, '', 'Link'],
  ['a known invitation', { invitation: { id: 'i1' } }, 'Key handover · Wednesday, 10:00', 'Key handover · Wednesday, 10:00'],
  ['an unknown one', { invitation: { id: 'i2' }, body: 'Join me\nhttps://x.example' }, 'Join me', 'Join me'],
  ['a picture', picture('p'), '', 'Attachment'],
  ['a voice call', { body: '', call: { id: 'c', code: 'x', audio: true } }, '', 'Voice call'],
  ['a sticker with a card', { body: '', sticker: { id: 's', image: '/s' }, card: { name: 'c' } }, '', 'Sticker'],
])('%s is copied and quoted', (_, more, plain, quoted) =>
  expect([plainOf(message('m', more), invitations), quotedWords(message('m', more), invitations)]).toEqual([plain, quoted]),
);

// Without attachments, reading aloud takes the same words as a quote.
test.each<[Partial<ChatMessage>, string]>([
  [{ body: '', sealed: { qr: '', token: 't' } }, 'Encrypted message'],
  [{ body: '', call: { id: 'c', code: 'x', audio: true } }, 'Voice call'],
])('%j is read out as %s', (more, words) => expect(spokenWords([message('m', more)], invitations)).toBe(words));

test('one’s own words can be changed for 15 minutes', () => {
  // The window is open-ended: at exactly 15 minutes it has closed.
  const at = (time: string, more: Partial<ChatMessage> = {}) => isEditable(message('m', more), jonas, Date.parse(`2026-05-04T${time}Z`));
  expect([at('10:14:59'), at('10:15:00')]).toEqual([true, false]);
  const others = { senderId: 'x', senderProfileId: 'x' };
  // All of these are asked one minute after sending, so it is never the time that refuses them.
  // The fixture's words remain beside the card, the call and the invitation, yet those words don't
  // count as the writer's own.
  for (const more of [others, { body: '' }, { card: { name: 'c' } }, { call: { id: 'c', code: 'x' } }, { invitation: { id: 'i1' } }])
    expect(at('10:01:00', more)).toBe(false);
});

// Keys are members and values their reactions. The order is that of first appearance, and a count
// is written only from two upwards.
test('reactions are counted in the order of the message', () =>
  expect(reactionWords({ a: '👍', b: '👍', c: '❤️', d: '👍' })).toBe('👍 3 ❤️'));

test('pictures alone make an album, and nothing else does', () => {
  // An SVG is not among the accepted picture types, and a recording stays a voice message even if
  // its type says PNG.
  const svg = { name: 'a.svg', contentType: 'image/svg+xml' };
  const voice = { name: 'a.png', contentType: 'image/png', voice: true };
  expect(pictureOnly(picture('p'))).toBe(true);
  for (const more of [{ body: 'Look' }, { forwarded: true }, { attachments: [] }, { attachments: [svg] }, { attachments: [voice] }])
    expect(pictureOnly(picture('p', more))).toBe(false);
});

test('pictures belong together for five minutes of one day', () => {
  // Months count from 0, so 4 is May. Exactly five minutes still belong together, one second more
  // does not, and midnight separates even pictures a minute apart.
  const at = (...parts: [number, number, number, number, number, number]) => picture('p', { sentAt: new Date(...parts).toISOString() });
  expect(inRun(at(2026, 4, 4, 10, 0, 0), at(2026, 4, 4, 10, 5, 0))).toBe(true);
  expect(inRun(at(2026, 4, 4, 10, 0, 0), at(2026, 4, 4, 10, 5, 1))).toBe(false);
  expect(inRun(at(2026, 4, 4, 23, 59, 0), at(2026, 4, 5, 0, 0, 0))).toBe(false);
});

test('only what is a file counts as a file inside a message', () => {
  const address = (dataUrl: string) => dataFile({ name: 'a', contentType: 'application/pdf', dataUrl });
  // The text must begin with `data:` to the letter; a leading space is enough to rule it out.
  expect([address('javascript:alert(1)'), address(' data:,x'), address('data:,x')]).toEqual([undefined, undefined, 'data:,x']);
  // The slash in the id is escaped, so it can't add a step to the path, and the `&` in the mailbox
  // can't start another parameter.
  expect(mediaAddress(message('a/b'), 2, { profile: 'p&q', target: 'direct:x' }, '/page')).toBe(
    '/api/messages/a%2Fb/media/2/page?profile=p%26q&target=direct%3Ax',
  );
});

const now = new Date(2026, 11, 9, 9, 30);
/**
 * The default hour, 21:40, is later in the day than `now`. Yesterday's moment is therefore less
 * than 12 hours back, which shows that calendar days are counted and not spans of 24 hours.
 */
const daysAgo = (days: number, hour = 21, minute = 40) => new Date(2026, 11, 9 - days, hour, minute);
// Weekday names reach back six days. The seventh is a Wednesday again, like `now`, so it gets its
// date. Expected clock times come from `clock` itself, so these cases don't fix how it writes
// them.
test.each([
  [daysAgo(0, 8, 5), 'Today', clock(daysAgo(0, 8, 5))],
  [daysAgo(1), 'Yesterday', 'Yesterday'],
  [daysAgo(6), 'Thursday', 'Thursday'],
  [daysAgo(7), 'December 2, 2026', '12/02/26'],
  [daysAgo(-1), 'December 10, 2026', clock(daysAgo(-1))],
])('%s is told as %s, and in the chat list as %s', (time, day, row) =>
  expect([dayName(time, now), rowTime(time, now)]).toEqual([day, row]),
);

test('a line tells who is typing or when they were last seen', () => {
  // Typing outranks being online, and that outranks the last visit. A direct chat leaves out who
  // is typing, while a group names them and falls back to its members.
  const line = (key: string, status: object) => statusLine(key, status, 'Marta, You', now.getTime());
  const lastSeen = daysAgo(1).toISOString();
  // An unreadable or missing time gives an empty text instead of an error.
  expect([rowTime('soon'), seenText(undefined)]).toEqual(['', '']);
  expect(line('direct:x', { presence: { lastSeen } })).toBe(`last seen yesterday at ${clock(lastSeen)}`);
  expect(line('direct:x', { presence: { lastSeen, online: true } })).toBe('online');
  expect(line('direct:x', { typing: ['Marta'], presence: { online: true } })).toBe('typing…');
  expect(line('group:x', { typing: ['Marta'] })).toBe('Marta is typing…');
  expect(line('group:x', { typing: ['Marta', 'Jonas'] })).toBe('Marta, Jonas are typing…');
  expect(line('group:x', {})).toBe('Marta, You');
  const people = [
    { id: 'm', name: 'Marta Keller', address: '' },
    { id: 'j', name: 'Jonas Weber', address: '' },
  ];
  // People appear by first name, the reader's own mailbox comes last as `You`, and a member who
  // isn't among the known people is left out.
  expect(memberNames({ id: 'g', name: 'G', memberProfileIds: ['j', 'me', 'gone', 'm'] }, people, 'me')).toBe('Jonas, Marta, You');
});

// Parts of a second are dropped, not rounded, and a length that is no number shows as zero.
test.each([
  [7.4, '0:07'],
  [59.9, '0:59'],
  [900, '15:00'],
  [Number.NaN, '0:00'],
])('%d seconds are %s', (seconds, text) => expect(minutes(seconds)).toBe(text));
