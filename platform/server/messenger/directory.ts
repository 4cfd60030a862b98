// Whom a member can write to.
import { randomUUID } from 'node:crypto';
import { groupConversationKey } from '#messenger/rules/conversations.ts';
import type { GroupAnswer, MessageDirectory } from '#messenger/rules/records.ts';
import { row } from '../base/data/database.ts';
import { HOUSE_NAME_RULE, isHouseName } from '../base/people/house-names.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { AVATARS } from '../contacts/avatars.ts';
import { memberFaces } from '../contacts/member-faces.ts';
import { countCards } from '../contacts/store.ts';
import { memberList, ownMailbox, requireMailbox } from '../mail/mailboxes.ts';
import { rightsOf } from '../shell/rights.ts';
import { addToGroup, blockedBy, conversationCounts, formerPartners, groupsOf, hasBlocked, requireConversation } from './conversations.ts';

const NAME = textUpTo(80);
const MOST_MEMBERS = 200;

export function directoryRoutes(app: App, platform: Platform): void {
  const { database } = platform;

  app.get('/api/message-directory', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    const blocked = new Set(blockedBy(database, id));
    const faces = memberFaces(platform);
    return asked.json({
      users: memberList(database).map((user) => ({ ...user, face: faces.get(user.id) ?? '', blocked: blocked.has(user.id) })),
      former: formerPartners(database, id).map((user) => ({ ...user, address: '' })),
      groups: groupsOf(platform, id),
      avatars: [...AVATARS],
      ownFace: faces.get(id) ?? '',
    } satisfies MessageDirectory);
  });

  /** What lies between members: their conversations, their places in groups, and the cards in their books. */
  app.get('/api/crossed-data', (asked) => {
    if (!asked.get('person').isAdmin) refuse(403, 'This is for administrators.');
    return asked.json({ ...conversationCounts(database), contactCards: countCards(database) });
  });

  app.post('/api/message-groups', async (asked) => {
    const { profile, name, memberProfileIds, requestId } = await readFields(asked, {
      profile: text,
      name: NAME,
      memberProfileIds: list(text),
      requestId: text,
    });
    const mailbox = requireMailbox(platform, asked.get('person'), profile);
    if (!name.trim()) refuse(400, 'A group needs a name.');
    if (isHouseName(name) && !asked.get('person').isAdmin) refuse(400, HOUSE_NAME_RULE);
    const id = /^[\da-f-]{36}$/.test(requestId) ? requestId : randomUUID();
    const isRepeated = row(database, 'select 1 from conversations where id = ?', groupConversationKey(id));
    if (!isRepeated) addToGroup(platform, id, willing(mailbox.id, few([mailbox.id, ...memberProfileIds])), name.trim());
    return asked.json(groupAnswer(mailbox.id, id));
  });

  app.put('/api/message-groups/:id/members', async (asked) => {
    const { profile, memberProfileIds } = await readFields(asked, { profile: text, memberProfileIds: list(text) });
    const mailbox = requireMailbox(platform, asked.get('person'), profile);
    const { others } = requireConversation(platform, mailbox.id, groupConversationKey(asked.req.param('id')));
    few([...others, ...memberProfileIds]);
    addToGroup(platform, asked.req.param('id'), willing(mailbox.id, few(memberProfileIds)));
    return asked.json(groupAnswer(mailbox.id, asked.req.param('id')));
  });

  app.get('/api/shop-contact/:seller', (asked) => {
    const seller = asked.req.param('seller');
    const { productSeller, productSellerName } = rightsOf(platform, seller);
    const mailbox = productSeller && ownMailbox(database, seller);
    if (!mailbox) refuse(404, 'This shop has no one to message yet.');
    return asked.json({ contact: { profileId: mailbox.id, name: productSellerName || mailbox.display_name } });
  });

  /** Whoever has blocked the one who adds is left out without a word, as blocks work in chats. */
  const willing = (by: string, members: readonly string[]): string[] => members.filter((member) => !hasBlocked(platform, member, by));

  const groupAnswer = (mailbox: string, id: string): GroupAnswer => ({
    group: groupsOf(platform, mailbox).find((group) => group.id === id) ?? refuse(404, 'This group is no longer there.'),
  });
}

/** Each once: everybody waits while they are looked up. */
function few(members: readonly string[]): readonly string[] {
  const each = [...new Set(members)];
  return each.length <= MOST_MEMBERS ? each : refuse(400, `A group has up to ${MOST_MEMBERS} members.`);
}
