// The call page and what it asks. Whoever has a call's link may take part; what a device does in a room is tied to its own client id.

import type { ConferenceConfig, ConferenceJoinAnswer } from '#calls/rules/room.ts';
import { forGuests } from '../base/people/access.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, number, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { deviceOf } from '../identity/devices.ts';
import { visitorNetwork } from '../identity/networks.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { iceServers } from './ice-servers.ts';
import { awaitsOthers, isMeeting, noteGivenUp, noteJoined, noteLeft, whoHungUp } from './ringing.ts';
import { ID, roomRoutes, stay } from './room-routes.ts';
import {
  type CallLink,
  enter,
  findLink,
  leave,
  leaveUnlessBack,
  makeLink,
  meetsNobody,
  noteBack,
  type Participant,
  participantOf,
  requireParticipant,
  staysAway,
} from './rooms.ts';

const NAME_LENGTH = 80;

export function conferenceRoutes(app: App, platform: Platform): void {
  app.get('/c/:code', forGuests, (asked) => {
    const link = findLink(platform, asked.req.param('code'));
    if (!link) return asked.notFound();
    const visitor = signedIn(asked, platform, 'member');
    const profile = visitor ? (mailboxesOf(platform, visitor)[0]?.id ?? '') : '';
    if (link.chat_host) {
      const isHost = visitor?.id === link.chat_host;
      const title = isHost ? 'Invite somebody to a private chat' : `${link.host} invites you to a private chat`;
      const words = { kind: `guest-invitation${isHost ? ' is-host' : ''}`, title, name: isHost ? link.host : '', profile };
      return page(asked, platform, 'conference', { words: { ...words, link: `${openedAt(asked)}/c/${link.code}` } });
    }
    const isAnswered = asked.req.query('answered') === '1' && asked.req.header('Sec-Fetch-Site') !== 'cross-site';
    return page(asked, platform, 'conference', {
      words: {
        kind: isAnswered ? 'answered-call' : '',
        title: link.host ? `${link.host} invites you to a call` : 'Video conference',
        profile,
      },
    });
  });

  // A member's chat window sends an empty form and shows what comes: the link to hand on, and the chat in which the guest will write.
  app.post('/chatixo/invite', (asked) => {
    const { id, name } = asked.get('person');
    return asked.redirect(`/c/${makeLink(platform, { host: name, chatHost: id })}`, 303);
  });

  // Where a private chat ends.
  app.get('/chatixo/open', forGuests, (asked) =>
    asked.redirect(signedIn(asked, platform, 'member') ? '/chatixo/messages?embed=messages' : '/chatixo/'),
  );

  // For members who come into a call without a name in its address.
  app.get('/auth/first-name', forGuests, (asked) =>
    asked.json({ firstName: signedIn(asked, platform, 'member')?.name.split(/\s+/)[0] ?? '' }),
  );

  const family = '/conference/guest-api/:token';
  const linkOf = (asked: Asked): CallLink =>
    findLink(platform, asked.req.param('token') ?? '') ?? refuse(404, 'This call is not there. Please ask for a new link.');
  const who = (asked: Asked, { clientId, participantId }: { clientId: string; participantId: string }): Participant =>
    requireParticipant(platform, linkOf(asked).room, clientId, participantId);

  app.get(`${family}/config`, forGuests, (asked) =>
    asked.json({ iceServers: iceServers(platform.settings), audio: linkOf(asked).audio === 1 } satisfies ConferenceConfig),
  );

  app.post(`${family}/join`, forGuests, async (asked) => {
    const { clientId, name } = await readFields(asked, { clientId: ID, name: text });
    const link = linkOf(asked);
    const shown = name.trim().slice(0, NAME_LENGTH);
    if (shown.length < 2) refuse(400, 'Enter your name');
    if (clientId.length < 16) refuse(400, 'This request could not be read.', { field: 'clientId' });
    const member = signedIn(asked, platform, 'member');
    const network = member ? undefined : visitorNetwork(asked);
    const answer = enter(platform, link.room, { client: clientId, name: shown, device: deviceOf(asked, platform), network });
    noteJoined(platform, link.code, member, answer.participants.length > 0);
    return asked.json(answer satisfies ConferenceJoinAnswer);
  });

  // Who accepted a call just as its caller gave up, and the other way round.
  function mayStay(asked: Asked, participant: Participant): void {
    const caller = meetsNobody(platform, participant) && whoHungUp(platform, linkOf(asked).code, signedIn(asked, platform, 'member'));
    if (caller) refuse(410, `${caller} has hung up`);
  }
  function ringsOn(asked: Asked): boolean {
    const { code } = linkOf(asked);
    return isMeeting(platform, code) || awaitsOthers(platform, code, signedIn(asked, platform, 'member'));
  }
  roomRoutes(app, platform, { family, guests: true, who, mayStay, ringsOn });

  app.post(`${family}/leave`, forGuests, async (asked) => {
    const link = linkOf(asked);
    const { mayReturn, ...named } = await readFields(asked, { ...stay, mayReturn: flag });
    const person = signedIn(asked, platform, 'member');
    if (!named.participantId) {
      // Their page has not heard yet that they are in.
      const giveUp = (): void => {
        const entering = participantOf(platform, link.room, named.clientId);
        if (entering) leave(platform, entering);
        noteGivenUp(platform, link.code, person);
      };
      if (mayReturn)
        void staysAway(platform, link.room, named.clientId)
          .then((isGone) => isGone && giveUp())
          // The server has ended meanwhile.
          .catch(() => {});
      else giveUp();
      return asked.json({});
    }
    const participant = who(asked, named);
    if (mayReturn)
      void leaveUnlessBack(platform, participant).then(
        (hasLeft) => hasLeft && noteLeft(platform, link.code, person),
        // The server has ended meanwhile.
        () => {},
      );
    else {
      leave(platform, participant);
      noteLeft(platform, link.code, person);
    }
    return asked.json({});
  });

  app.post(`${family}/back`, forGuests, async (asked) => {
    noteBack((await readFields(asked, { clientId: ID })).clientId);
    return asked.json({});
  });

  // Where somebody joined from is looked at by the platform's own people, and not kept here.
  app.post(`${family}/log`, forGuests, async (asked) => {
    linkOf(asked);
    await readFields(asked, {
      clientId: ID,
      name: textUpTo(200),
      latitude: optional(number),
      longitude: optional(number),
      accuracy: optional(number),
      locationAuthorized: optional(flag),
    });
    return asked.json({});
  });
}
