// The conference dialog of members. They meet in the same rooms as the guests of a call's link, by the room's name.
import type { ConferenceConfig, ConferenceInvitation, ConferenceJoinAnswer, SignalsAnswer } from '#calls/rules/room.ts';
import { anything, flag, number, oneOf, optional, readFields, text, textUpTo } from '../base/fields.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { deviceOf } from '../identity/devices.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { iceServers } from './ice-servers.ts';
import { enter, leave, makeLink, news, type Participant, post, requireParticipant } from './rooms.ts';

const ID = textUpTo(100);
const NAME_LENGTH = 32;
const NO_ROOM = 'Enter the name of a room.';

const roomNamed = (name: string): string => name.trim().toUpperCase().slice(0, NAME_LENGTH) || refuse(400, NO_ROOM, { field: 'room' });

export function memberConferenceRoutes(app: App, platform: Platform): void {
  const roomOf = (asked: Asked): string => roomNamed(asked.req.param('room') ?? '');
  /** A member is in a room once on each device: whoever comes in again takes their own earlier place. */
  const clientOf = (asked: Asked): string => `member:${asked.get('person').id}:${deviceOf(asked, platform)}`;
  const who = (asked: Asked, { participantId }: { participantId: string }): Participant =>
    requireParticipant(platform, roomOf(asked), clientOf(asked), participantId);

  app.get('/api/conference-config', (asked) =>
    asked.json({ iceServers: iceServers(platform.settings), audio: false } satisfies ConferenceConfig),
  );

  const family = '/api/conferences/:room';
  // A field left empty.
  app.post('/api/conferences//join', () => refuse(400, NO_ROOM, { field: 'room' }));

  app.post(`${family}/join`, (asked) => {
    const { name } = asked.get('person');
    const answer = enter(platform, roomOf(asked), { client: clientOf(asked), name, device: deviceOf(asked, platform) });
    return asked.json(answer satisfies ConferenceJoinAnswer);
  });

  app.post(`${family}/signal`, async (asked) => {
    const signal = await readFields(asked, {
      participantId: ID,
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

  app.get(`${family}/signals`, async (asked) => {
    const { participantId = '', ack = '' } = asked.req.query();
    return asked.json((await news(platform, who(asked, { participantId }), ack.split(',').filter(Boolean))) satisfies SignalsAnswer);
  });

  app.post(`${family}/message`, async (asked) => {
    const message = await readFields(asked, { participantId: ID, text: textUpTo(10_000), requestId: ID });
    const participant = who(asked, message);
    if (!message.text.trim() || !message.requestId) refuse(400, 'There is nothing to send.');
    post(platform, participant, { type: 'chat', payload: { name: participant.name, text: message.text }, request: message.requestId });
    return asked.json({});
  });

  app.post(`${family}/leave`, async (asked) => {
    leave(platform, who(asked, await readFields(asked, { participantId: ID })));
    return asked.json({});
  });

  // Where somebody joined from is looked at by the platform's own people, and not kept here.
  app.post(`${family}/log`, async (asked) => {
    roomOf(asked);
    await readFields(asked, {
      event: oneOf('joined'),
      latitude: optional(number),
      longitude: optional(number),
      accuracy: optional(number),
      locationAuthorized: optional(flag),
    });
    return asked.json({});
  });

  app.post('/api/conference-invitations', async (asked) => {
    const { profile, room, title } = await readFields(asked, { profile: text, room: textUpTo(NAME_LENGTH), title: textUpTo(120) });
    const { display_name: host } = requireMailbox(platform, asked.get('person'), profile);
    const joinUrl = `${new URL(asked.req.url).origin}/c/${makeLink(platform, { host, room: roomNamed(room) })}`;
    const words = title.trim() ? `${host} invites you to “${title.trim()}”.` : `${host} invites you to a live video conference.`;
    return asked.json({ joinUrl, message: `${words}\n\n${joinUrl}` } satisfies ConferenceInvitation);
  });
}
