// What everybody sends and hears who is in a room: guests by a call's link, and members by the room's name.
import type { SignalsAnswer } from '#calls/rules/room.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, oneOf, readFields, textUpTo } from '../base/requests/fields.ts';
import { news, type Participant, post } from './rooms.ts';

export const ID = textUpTo(100);
/** Members are known without a client id. */
export const stay = { clientId: ID, participantId: ID };

interface RoomRoutes {
  /** The beginning of the addresses. */
  family: string;
  guests: boolean;
  who(asked: Asked, named: { clientId: string; participantId: string }): Participant;
  /** Refuses a participant whose call is over. */
  mayStay?(asked: Asked, participant: Participant): void;
  /** Whether others may still come whom this participant called, or who are invited to a meeting. */
  ringsOn?(asked: Asked): boolean;
}

export function roomRoutes(app: App, platform: Platform, { family, guests, who, mayStay, ringsOn }: RoomRoutes): void {
  const mark: typeof forGuests = guests ? forGuests : (_, next) => next();

  app.post(`${family}/signal`, mark, async (asked) => {
    const signal = await readFields(asked, {
      ...stay,
      to: ID,
      type: oneOf('offer', 'answer', 'candidate'),
      payload: anything,
      requestId: ID,
    });
    const { to, type, payload, requestId: request } = signal;
    if (!to || !request) refuse(400, 'This request could not be read.', { field: to ? 'requestId' : 'to' });
    post(platform, who(asked, signal), { type, payload, request }, to);
    return asked.json({});
  });

  app.get(`${family}/signals`, mark, async (asked) => {
    const { clientId = '', participantId = '', ack = '' } = asked.req.query();
    const participant = who(asked, { clientId, participantId });
    const handled = ack.split(',').filter(Boolean);
    const answer = await news(platform, participant, handled, () => mayStay?.(asked, participant));
    const isAlone = answer.participants.length < 2;
    return asked.json({ ...answer, ...(isAlone && ringsOn?.(asked) && { ringsOn: true }) } satisfies SignalsAnswer);
  });

  app.post(`${family}/message`, mark, async (asked) => {
    const message = await readFields(asked, { ...stay, text: textUpTo(10_000), requestId: ID });
    const participant = who(asked, message);
    if (!message.text.trim() || !message.requestId) refuse(400, 'There is nothing to send.');
    const payload = { name: participant.name, text: message.text };
    post(platform, participant, { type: 'chat', payload, request: message.requestId });
    return asked.json({});
  });
}
