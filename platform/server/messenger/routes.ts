// The people and groups that a member can write to, and what they write to each other.

import { MOST_ENTRIES } from '#contacts/rules/contact.ts';
import type { RelayInbox } from '#ixo/rules/notices.ts';
import {
  canBePassedOn,
  canBeSealed,
  hasOwnWords,
  heldIn,
  holdsNothing,
  type KindName,
  type MessageKinds,
} from '#messenger/rules/message-kinds.ts';
import { ANOTHERS_WORDS } from '#messenger/rules/outbox-keys.ts';
import { REACTIONS } from '#messenger/rules/reactions.ts';
import type { ChatMessage, ChatPage, SentAnswer } from '#messenger/rules/records.ts';
import { MOST_WORDS } from '#messenger/rules/written.ts';
import { everyNowAndThen, rows, run } from '../base/data/database.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import type { App, Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, number, oneOf, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { keepForwarded } from '../contacts/store.ts';
import { isOthers, mailboxById, ownMailboxes, requireMailbox } from '../mail/mailboxes.ts';
import { stickerToSend } from '../stickers/store.ts';
import { announced, toAnnounce } from './announced.ts';
import {
  type Conversation,
  leaveConversations,
  markTyping,
  membersOf,
  receiptsOf,
  requireConversation,
  stopTyping,
  typingIn,
  versionOf,
} from './conversations.ts';
import { directoryRoutes } from './directory.ts';
import { fileRoutes, namedFiles } from './files.ts';
import { listRoutes } from './lists.ts';
import { addSealed, sealedContact, sealedRoutes } from './sealed.ts';
import { addManyMessages, seedMessages } from './seed.ts';
import { markSeen, writeSeen } from './seen.ts';
import { sentCard, sentCardRoutes } from './sent-cards.ts';
import {
  addMessage,
  changeWords,
  deleteForAll,
  dropConversation,
  findMessage,
  hasMore,
  hideMessage,
  type MessageFile,
  openCallsIn,
  react,
  readPage,
  readToTheEnd,
  requireMessage,
  sentBefore,
} from './store.ts';
import { messengerTables } from './tables.ts';

const WORDS = textUpTo(MOST_WORDS);
/** People are offered 15 minutes; an edit may be a while on its way. */
const EDITABLE_MS = 20 * 60_000;

/** The server itself makes the others. */
type Posted = { [Name in Exclude<KindName, 'invitation' | 'call' | 'sealed'>]: MessageKinds[Name] | undefined };

/** A small picture stands in the card itself. */
const MOST_PICTURE = 300_000;

const whereFields = { profile: text, target: text };
const file = record({ media: text, name: textUpTo(255), contentType: text, dataUrl: text, voice: flag, duration: optional(number) });
const values = list(record({ value: textUpTo(320) }), MOST_ENTRIES);
const contactCard = record({
  name: textUpTo(200),
  picture: textUpTo(MOST_PICTURE),
  member: flag,
  jobTitle: textUpTo(200),
  organization: textUpTo(200),
  phones: values,
  emails: values,
  street: textUpTo(200),
  postalCode: textUpTo(40),
  city: textUpTo(200),
  region: textUpTo(200),
  country: textUpTo(200),
});

export const messenger: Subsystem = {
  name: 'messenger',
  tables: messengerTables,
  routes(app, platform) {
    directoryRoutes(app, platform);
    listRoutes(app, platform);
    fileRoutes(app, platform);
    sealedRoutes(app, platform);
    sentCardRoutes(app, platform);
    messageRoutes(app, platform);
    everyNowAndThen(platform.database, 1000, 'Who was here', () => writeSeen(platform));
    whenSomebodyGoes(platform.database, {
      keepsFor(mailbox) {
        for (const conversation of leaveConversations(platform, mailbox)) dropConversation(platform, conversation);
        // Others' blocks of it stay: they hold for the next mailbox of whoever had it.
        run(platform.database, 'delete from blocked_members where mailbox = ?', mailbox);
        return ['blocked_members', 'messages', 'conversation_members', 'message_reactions', 'mailboxes_seen', 'rung_calls'];
      },
    });
  },
  seed: seedMessages,
  seedMuch: addManyMessages,
};

function messageRoutes(app: App, platform: Platform): void {
  /** The conversation that a request names, as the mailbox that it comes from sees it. */
  const conversationFor = (asked: Asked, profile: string | undefined, target: string | undefined): Conversation =>
    requireConversation(platform, requireMailbox(platform, asked.get('person'), profile).id, target ?? '');

  app.get('/api/messages', (asked) => {
    const { profile, target, known, before } = asked.req.query();
    const conversation = conversationFor(asked, profile, target);
    if (before) return asked.json(readPage(platform, conversation, before) satisfies ChatPage);
    markSeen(platform, conversation.mailbox);
    readToTheEnd(platform, conversation);
    const stamp = versionOf(platform, conversation.id);
    const page: ChatPage = known === stamp ? { unchanged: true, more: hasMore(platform, conversation) } : readPage(platform, conversation);
    return asked.json({
      ...page,
      stamp,
      ...receiptsOf(platform, conversation),
      typing: typingIn(platform, conversation),
      openCalls: openCallsIn(platform, conversation),
      memberProfileIds: conversation.isGroup && known !== stamp ? membersOf(platform.database, conversation.id) : undefined,
    } satisfies ChatPage);
  });

  app.post('/api/messages', async (asked) => {
    const sent = await readFields(asked, {
      ...whereFields,
      body: WORDS,
      attachments: list(file),
      replyTo: text,
      clientMessageId: textUpTo(100),
      clientOwner: text,
      contact: optional(contactCard),
      member: text,
      sticker: text,
      businessCard: text,
      sealed: flag,
      viaIxo: flag,
    });
    const person = asked.get('person');
    const conversation = conversationFor(asked, sent.profile, sent.target);
    // It waited on a device where somebody else has signed in since.
    if (sent.clientOwner && sent.clientOwner !== person.id) refuse(403, 'Somebody else wrote this message.', { code: ANOTHERS_WORDS });
    const earlier = sentBefore(platform, conversation.mailbox, sent.clientMessageId);
    if (earlier) return asked.json({ message: earlier } satisfies SentAnswer);
    const held: Posted = {
      contact: sent.member ? memberCard(sent.member) : sent.contact,
      sticker: sent.sticker ? stickerToSend(platform, conversation.mailbox, sent.sticker) : undefined,
      card: sent.businessCard ? sentCard(platform, conversation.mailbox, sent.businessCard) : undefined,
    };
    if (!sent.body.trim() && sent.attachments.length === 0 && holdsNothing(held)) refuse(400, 'There is nothing to send.');
    const message = {
      person: person.id,
      body: sent.body,
      // What was taken back or cleared meanwhile cannot be quoted any more; the answer to it still goes.
      replyTo: sent.replyTo && findMessage(platform, conversation, sent.replyTo)?.id,
      clientMessageId: sent.clientMessageId,
      files: namedFiles(platform, conversation, sent.attachments),
      ...held,
    };
    const id = sent.sealed ? addSealed(platform, conversation, message) : addMessage(platform, conversation, message);
    if (sent.viaIxo) toAnnounce(platform, conversation, id);
    stopTyping(conversation);
    return asked.json({ message: sentMessage(conversation, id) } satisfies SentAnswer);
  });

  app.get('/api/messages/relay-inbox', (asked) => {
    const person = asked.get('person');
    const mailbox = requireMailbox(platform, person, asked.req.query('profile'));
    // Each is told once, and to nobody who only reads along. Whoever has several mailboxes hears of all, whichever is open.
    const told = isOthers(mailbox, person.id) ? [] : [mailbox, ...ownMailboxes(platform.database, person.id)];
    for (const { id } of told) {
      const messages = announced(platform, id);
      if (messages.length > 0) return asked.json({ messages } satisfies RelayInbox);
    }
    return asked.json({ messages: [] } satisfies RelayInbox);
  });

  app.post('/api/messages/typing', async (asked) => {
    const { profile, target } = await readFields(asked, whereFields);
    markTyping(conversationFor(asked, profile, target));
    return asked.json({});
  });

  app.patch('/api/messages/:id', async (asked) => {
    const { profile, target, body, requestId } = await readFields(asked, { ...whereFields, body: WORDS, requestId: textUpTo(100) });
    const conversation = conversationFor(asked, profile, target);
    const message = requireMessage(platform, conversation, asked.req.param('id'));
    if (message.senderProfileId !== conversation.mailbox) refuse(403, 'Only who wrote a message can change it.');
    // One that comes again says nothing new: other words may have taken its place meanwhile.
    once(asked, platform, requestId, () => {
      if (!hasOwnWords(message)) refuse(409, 'This message cannot be changed.');
      if (!body.trim()) refuse(400, 'There is nothing to send.');
      if (message.body === body) return;
      if (Date.parse(message.sentAt) < Date.now() - EDITABLE_MS) refuse(409, 'Messages can be changed for 15 minutes.');
      changeWords(platform, conversation, message.id, body);
    });
    return asked.json({ message: sentMessage(conversation, message.id) } satisfies SentAnswer);
  });

  app.delete('/api/messages/:id', (asked) => {
    const conversation = conversationFor(asked, asked.req.query('profile'), asked.req.query('target'));
    const message = findMessage(platform, conversation, asked.req.param('id'));
    // Asked again after a lost answer, there is nothing left to do.
    if (!message) return asked.json({});
    if (message.senderProfileId !== conversation.mailbox) hideMessage(platform, conversation, message.id);
    else if (!message.deletedAt) deleteForAll(platform, conversation, message.id);
    return asked.json({ message: findMessage(platform, conversation, message.id) });
  });

  app.post('/api/messages/:id/reactions', async (asked) => {
    const { profile, target, emoji, wanted } = await readFields(asked, {
      ...whereFields,
      emoji: oneOf(...REACTIONS),
      wanted: optional(flag),
    });
    const conversation = conversationFor(asked, profile, target);
    const message = requireMessage(platform, conversation, asked.req.param('id'));
    if (message.deletedAt) refuse(409, 'This message was deleted.');
    react(platform, conversation, message, emoji, wanted);
    return asked.json({ message: sentMessage(conversation, message.id) } satisfies SentAnswer);
  });

  app.post('/api/messages/:id/forward', async (asked) => {
    const { profile, target, from, clientMessageId, sealed } = await readFields(asked, {
      ...whereFields,
      from: text,
      clientMessageId: textUpTo(100),
      sealed: flag,
    });
    const conversation = conversationFor(asked, profile, target);
    const earlier = sentBefore(platform, conversation.mailbox, clientMessageId);
    if (earlier) return asked.json({ message: earlier } satisfies SentAnswer);
    const message = requireMessage(platform, conversationFor(asked, profile, from), asked.req.param('id'));
    if (!canBePassedOn(message, conversation.mailbox)) refuse(409, 'This message cannot be forwarded.');
    const { body } = message;
    const files = rows<MessageFile>(platform.database, 'select * from message_files where message = ? order by place', message.id);
    const copy = { person: asked.get('person').id, body, ...heldIn(message), files, clientMessageId, forwarded: true };
    const add = sealed && canBeSealed(message) ? addSealed : addMessage;
    const id = add(platform, conversation, copy);
    return asked.json({ message: sentMessage(conversation, id) } satisfies SentAnswer);
  });

  app.post('/api/contact-forward/save', async (asked) => {
    const { profile, target, message } = await readFields(asked, { ...whereFields, message: text });
    const conversation = conversationFor(asked, profile, target);
    const found = requireMessage(platform, conversation, message);
    const contact = found.contact ?? sealedContact(platform, found.id);
    if (!contact) refuse(404, 'This message holds no contact.');
    return asked.json({ merged: keepForwarded(platform, conversation.mailbox, contact) });
  });

  const sentMessage = (conversation: Conversation, id: string): ChatMessage => requireMessage(platform, conversation, id);

  function memberCard(profileId: string) {
    const member = mailboxById(platform.database, profileId);
    return member
      ? { name: member.display_name, member: true, emails: [{ value: member.address }] }
      : refuse(404, 'This member is no longer there.');
  }
}
