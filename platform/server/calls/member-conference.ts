// The conference dialog of members. They meet in the same rooms as the guests of a call's link, by the room's name.

import type { ConferenceConfig, ConferenceInvitation, ConferenceJoinAnswer } from '#calls/rules/room.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, number, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { deviceOf } from '../identity/devices.ts';
import { closedTo, requireMailbox } from '../mail/mailboxes.ts';
import { iceServers } from './ice-servers.ts';
import { ID, roomRoutes } from './room-routes.ts';
import { enter, leave, makeLink, type Participant, requireParticipant } from './rooms.ts';

const NAME_LENGTH = 32;
const NO_ROOM = 'Enter the name of a room.';

const roomNamed = (name: string): string => name.trim().toUpperCase().slice(0, NAME_LENGTH) || refuse(400, NO_ROOM, { field: 'room' });

export function memberConferenceRoutes(app: App, platform: Platform): void {
  const roomOf = (asked: Asked): string => roomNamed(asked.req.param('room') ?? '');
  /**
   * A member is in a room once on each device: whoever comes in again takes their own earlier place. Who has left the house meets nobody
   * there, though they know the room's name.
   */
  function clientOf(asked: Asked): string {
    const { id } = asked.get('person');
    const closed = closedTo(platform, id);
    return closed ? refuse(403, closed) : `member:${id}:${deviceOf(asked, platform)}`;
  }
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

  roomRoutes(app, platform, { family, guests: false, who });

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
    const joinUrl = `${openedAt(asked)}/c/${makeLink(platform, { host, room: roomNamed(room) })}`;
    const words = title.trim() ? `${host} invites you to “${title.trim()}”.` : `${host} invites you to a live video conference.`;
    return asked.json({ joinUrl, message: `${words}\n\n${joinUrl}` } satisfies ConferenceInvitation);
  });
}
