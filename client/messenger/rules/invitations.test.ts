/*
 * Checks the invitation rules from both ends: the words and picture that the inviting client
 * makes, and what is accepted when such a picture comes back as a data URL. A fake pen stands in
 * for the canvas, and a small helper builds just enough of a PNG to pass. The rest covers the
 * reader's own time, which invitations belong to a guest's chat, and the time proposed for a new
 * meeting. Most tests share one starting moment, so their expected hours differ only by zone.
 */
import { expect, test } from 'vitest';
import { drawInvitationPicture, invitationPictureBytes, invitationPictureLines, type Pen } from './invitation-picture.ts';
import { guestMessages, meetingTime, ownTimeOf } from './invitations.ts';
import type { MeetingInvitation } from './records.ts';

/**
 * In early March neither Europe nor New York has summer time yet: this is 14:00 in Vienna and
 * 08:00 in New York.
 */
const startsAt = '2026-03-05T13:00:00Z';

test('an invitation says who invites, to what and when, in the inviter’s own time', () => {
  expect(invitationPictureLines({ startsAt, timeZone: 'America/New_York', title: '', inviterName: 'Anna' })).toEqual({
    title: 'Video meeting',
    invites: 'Anna invites you to a video meeting',
    date: 'Thursday, 5 March 2026',
    time: '08:00 · America/New York',
    answers: 'Accept · Another time · Decline',
  });
  // The zone doesn't exist, so the time falls back to UTC; the missing inviter gets the default
  // name.
  expect(invitationPictureLines({ startsAt, timeZone: 'Moon/Crater' })).toMatchObject({
    invites: 'ZUNT invites you to a video meeting',
    time: '13:00 · UTC',
  });
});

// The inviter's clock shows 14:00. Berlin agrees, so nothing is said. Auckland is 13 hours ahead
// of UTC and already in the next day, so the date is told too.
test.each([
  ['Europe/Berlin', ''],
  ['Europe/London', '13:00 your time'],
  ['Asia/Tokyo', '22:00 your time'],
  ['Pacific/Auckland', 'Friday, 6 March 2026, 02:00 your time'],
])('who reads in %s sees when the meeting begins there', (zone, words) =>
  expect(ownTimeOf({ startsAt, timeZone: 'Europe/Vienna' }, zone)).toBe(words),
);

test('a title that is too long gets smaller, then shorter', () => {
  const drawn = new Map<number, { text: string; font: string }>();
  const nothing = (): void => {};
  const pen: Pen<never> = {
    ...{ fillStyle: '', strokeStyle: '', lineWidth: 0, font: '', textAlign: '', textBaseline: '' },
    ...{ fillRect: nothing, beginPath: nothing, roundRect: nothing, stroke: nothing, drawImage: nothing },
    // Every character is half the font size wide. At the least size, 34, that is 17 pixels: 60
    // letters and the ellipsis make 1037 of the 1040 allowed, and one more would not fit. 40
    // letters need 1080 at 54 but exactly 1040 at 52, which still fits.
    measureText: (text) => ({ width: text.length * Number(/(\d+)px/.exec(pen.font)![1]) * 0.5 }),
    // Lines are told apart by their baseline; the title's is 250. Eight characters of the font
    // hold its weight and size.
    fillText: (text, _, y) => void drawn.set(y, { text, font: pen.font.slice(0, 8) }),
  };
  drawInvitationPicture(pen, { startsAt, title: 'x'.repeat(100) });
  expect(drawn.get(250)).toEqual({ text: `${'x'.repeat(60)}…`, font: '700 34px' });
  drawInvitationPicture(pen, { startsAt, title: 'x'.repeat(40) });
  expect(drawn.get(250)).toEqual({ text: 'x'.repeat(40), font: '700 52px' });
});

/**
 * Builds only the first 24 bytes: signature, chunk length 13, `IHDR`, then width at 16 and height
 * at 20. There is no image data, because the check reads no further.
 */
function png(width: number, height: number, signature = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]): string {
  const bytes = new Uint8Array([...signature, 0, 0, 0, 13, ...new TextEncoder().encode('IHDR'), ...Array<number>(8).fill(0)]);
  const size = new DataView(bytes.buffer);
  size.setUint32(16, width);
  size.setUint32(20, height);
  return `data:image/png;base64,${btoa(String.fromCharCode(...bytes))}`;
}

test('only a PNG of the right size is taken for an invitation’s picture', () => {
  expect(invitationPictureBytes(png(1200, 630))).toHaveLength(24);
  const prefix = 'data:image/png;base64,';
  // The last two pairs mark the limit: 2,000,000 characters are still decoded and fail as no PNG,
  // while four more are refused for their length alone.
  for (const [given, message, status] of [
    [png(1200, 631), 'The invitation picture has the wrong size', 400],
    [png(1200, 630, [0xff, 0xd8, 0xff, 0xe0, 0, 0, 0, 0]), 'The invitation picture must be a PNG', 400],
    [png(1200, 630).replace('png', 'PNG'), 'The invitation picture must be a PNG', 400],
    [`${png(1200, 630)}\n`, 'The invitation picture must be a PNG', 400],
    [undefined, 'The invitation picture must be a PNG', 400],
    [prefix + 'A'.repeat(2_000_000), 'The invitation picture must be a PNG', 400],
    [prefix + 'A'.repeat(2_000_004), 'The invitation picture is too large', 413],
  ] as const)
    expect(() => invitationPictureBytes(given)).toThrow(expect.objectContaining({ message, status }));
});

// The address matches whatever its case. `other` has the same number but another address and no
// matching name, and `theirs` was not sent by this mailbox. The list comes newest first and is
// turned round.
test('a guest’s chat shows what this mailbox sent them, the oldest first', () => {
  const invitation = (id: string, email: string, sent = true) => ({ id, sent, invitee: { email, phone: '1' } }) as MeetingInvitation;
  const all = [invitation('new', 'Guest@x.example'), invitation('other', 'b@x.example'), invitation('theirs', 'guest@x.example', false)];
  const ids = guestMessages(
    [...all, invitation('old', 'guest@x.example')],
    { name: 'Eva', email: 'guest@x.example', phone: '1' },
    {} as never,
  ).map(({ invitation }) => invitation?.id);
  expect(ids).toEqual(['old', 'new']);
  // Invited by her number, she got an address since; her colleague has the same number.
  const byPhone = ['Eva', 'Ben'].map((name) => ({ id: name, sent: true, invitee: { name, email: '', phone: '1' } }) as MeetingInvitation);
  // With an address on the card, a shared number counts only if the name matches too, so Ben's is
  // left out. Without one the number alone decides, and both show.
  const shown = (email: string) => guestMessages(byPhone, { name: 'Eva', email, phone: '1' }, {} as never).length;
  expect([shown('eva@x.example'), shown('')]).toEqual([1, 2]);
});

// An empty choice gives an invalid date, which is never later than now. From 14:35 an hour is
// added and the minutes dropped: 15:00. The texts name no zone and are read as local time, so the
// results hold wherever the tests run.
test.each([
  ['', '2026-03-05T14:35', '2026-03-05T15:00'],
  ['', '2026-03-05T23:10', '2026-03-06T00:00'],
  ['2026-03-05T16:20', '2026-03-05T14:35', '2026-03-05T16:20'],
  ['2026-03-04T16:20', '2026-03-05T14:35', '2026-03-05T15:00'],
])('where %j stands, a meeting is proposed at %s for %s', (chosen, now, proposed) =>
  expect(meetingTime(chosen, new Date(now))).toBe(proposed),
);
