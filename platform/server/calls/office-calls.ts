// Members ring each other from a chat.
import type { IncomingCallsAnswer, OfficeCallAnswer, OpenCallAnswer, StartedCallAnswer } from '#messenger/rules/office-calls.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { deviceOf } from '../identity/devices.ts';
import { mailboxesOf, ownMailboxes, requireMailbox } from '../mail/mailboxes.ts';
import { groupsOf, nameOf, requireConversation, requirePresent } from '../messenger/conversations.ts';
import { markSeen } from '../messenger/seen.ts';
import { nextChange } from './changes.ts';
import {
  answer,
  calledAs,
  calledMailboxes,
  endRinging,
  findCall,
  isCaller,
  isCallOpen,
  isGroupCall,
  noteGivenUp,
  type RungCall,
  ring,
  ringingFor,
  ringingForPerson,
  stateOf,
} from './ringing.ts';
import { isAnybodyElseIn } from './rooms.ts';

/** So long a device that waits for the end of the ringing is not answered. */
const HELD_MS = 15_000;

export function officeCallRoutes(app: App, platform: Platform): void {
  /** The call, when the one who asks takes part in its conversation. */
  function requireCall(asked: Asked): RungCall {
    const call = findCall(platform, asked.req.param('id') ?? '');
    const own = mailboxesOf(platform, asked.get('person')).map(({ id }) => id);
    const isTheirs = call && (own.includes(call.caller) || calledMailboxes(platform, call).some((mailbox) => own.includes(mailbox)));
    return isTheirs ? call : refuse(404, 'This call is not there.');
  }

  app.post('/api/office-calls', async (asked) => {
    const { profile, target, audio, requestId, isGivenUp } = await readFields(asked, {
      profile: text,
      target: text,
      audio: flag,
      requestId: textUpTo(100),
      isGivenUp: flag,
    });
    const person = asked.get('person');
    const conversation = requireConversation(platform, requireMailbox(platform, person, profile).id, target);
    requirePresent(platform, conversation);
    const started = once(asked, platform, requestId, () => {
      // Who takes it back may be heard before their call.
      if (isGivenUp) return { id: '', code: '', accepted: false };
      // Two who ring each other at the same moment are in one call.
      const theirs = ringingFor(platform, conversation.mailbox).find((call) => call.conversation === conversation.id);
      if (!theirs) return { ...ring(platform, conversation, person, audio), accepted: false };
      answer(platform, theirs, conversation.mailbox, 'accept');
      return { id: theirs.id, code: theirs.code, accepted: true };
    });
    const { id, code, accepted } = started;
    // In a group a colleague's call rings on for the others.
    if (isGivenUp && accepted) noteGivenUp(platform, code, person);
    else if (isGivenUp) endRinging(platform, code);
    return asked.json({ call: { id, accepted }, joinUrl: `/c/${code}` } satisfies StartedCallAnswer);
  });

  app.get('/api/office-calls/incoming', (asked) => {
    const person = asked.get('person');
    const { id: open } = requireMailbox(platform, person, asked.req.query('profile'));
    if (asked.req.query('here') === '1') markSeen(platform, open);
    const calls = ringingForPerson(platform, person, open).map(({ call, mailbox: profileId }) => ({
      id: call.id,
      joinUrl: `/c/${call.code}`,
      conversationKey: isGroupCall(call) ? call.conversation : `direct:${call.caller}:${profileId}`,
      audio: call.audio === 1,
      fromName: nameOf(platform, call.caller),
      groupName: groupsOf(platform, profileId).find(({ id }) => call.conversation === `group:${id}`)?.name ?? '',
      ringsUntil: call.rings_until,
      profileId,
    }));
    return asked.json({ calls } satisfies IncomingCallsAnswer);
  });

  // With `hold` it is answered once the call rings no longer, so that every device falls silent at that moment.
  app.get('/api/office-calls/:id', async (asked) => {
    const call = requireCall(asked);
    const person = asked.get('person');
    const isTheirs = isCaller(platform, call, person);
    const rings = (): boolean =>
      isTheirs
        ? stateOf(platform, findCall(platform, call.id) ?? call).ringing
        : calledAs(platform, call, person).some((mailbox) => ringingFor(platform, mailbox).some(({ id }) => id === call.id));
    const until = Math.min(Date.now() + HELD_MS, call.rings_until);
    while (asked.req.query('hold') === '1' && rings() && Date.now() < until) await nextChange(call.id, until - Date.now());
    const state = stateOf(platform, findCall(platform, call.id) ?? call);
    // In a group it goes on for the others once somebody has accepted.
    return asked.json({ call: { ...state, ringing: rings() } } satisfies OfficeCallAnswer);
  });

  app.post('/api/office-calls/:id/answer', async (asked) => {
    const { profile, answer: word } = await readFields(asked, { profile: text, answer: oneOf('accept', 'decline', 'unable') });
    const call = requireCall(asked);
    const person = asked.get('person');
    const { id } = requireMailbox(platform, person, profile);
    if (!calledMailboxes(platform, call).includes(id)) refuse(403, 'This call is for somebody else.');
    // Whoever has several mailboxes in a group is one person, and rung once. The owners of those that they read are others.
    const own = ownMailboxes(platform.database, person.id).map((mailbox) => mailbox.id);
    const together = own.includes(id) ? calledAs(platform, call, person) : [id];
    for (const mailbox of together) answer(platform, call, mailbox, word);
    return asked.json({});
  });

  // Whoever knows a call's code, such as from its card in a chat.
  app.get('/api/office-calls/open/:code', (asked) =>
    asked.json({ isOpen: isCallOpen(platform, asked.req.param('code')) } satisfies OpenCallAnswer),
  );

  app.post('/api/office-calls/:id/hang-up', (asked) => {
    const call = requireCall(asked);
    requireMailbox(platform, asked.get('person'), call.caller);
    // Others of a group who have met there can still be joined.
    if (!isGroupCall(call) || !isAnybodyElseIn(platform, call.code, deviceOf(asked, platform))) endRinging(platform, call.code);
    return asked.json({});
  });
}
