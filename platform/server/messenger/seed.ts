// What the example members have written to each other.
import { directConversationKey } from '#messenger/rules/conversations.ts';
import { inOneStep, row, run } from '../base/data/database.ts';
import { keepBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import type { NewAttachment } from '../mail/store.ts';
import { addToGroup, markReadUpTo, requireConversation } from './conversations.ts';
import { CHATS, type ExampleMessage, LINES } from './examples.ts';
import { addSealed } from './sealed.ts';
import { addMessage, FILES, type MessageFile, readToTheEnd } from './store.ts';

const MINUTE = 60_000;

export function seedMessages(platform: Platform): void {
  const { database } = platform;
  const now = Date.now();
  for (const { group, members, messages, unread = 0, readByAll = true } of CHATS) {
    const [first, second] = members as [string, string];
    if (group) addToGroup(platform, group.id, members, group.name);
    const target = group ? `group:${group.id}` : directConversationKey(second);
    const ids: string[] = [];
    for (const message of messages)
      ids.push(addExample(platform, message, group ? target : directConversationKey(message.from === first ? second : first), now, ids));
    for (const member of members) {
      if (member !== first && !readByAll) continue;
      const conversation = requireConversation(platform, member, group || member === first ? target : directConversationKey(first));
      const seen = member === first ? messages.length - unread : messages.length;
      if (seen === messages.length) readToTheEnd(platform, conversation);
      else markReadUpTo(platform, conversation, new Date(now - messages[seen - 1]!.ago * MINUTE).toISOString());
    }
  }
  // Jonas looked in a moment ago, the others a while before.
  for (const [mailbox, ago] of [
    ['second', 2],
    ['third', 47],
    ['admin', 1500],
    ['seller', 95],
  ] as const)
    run(database, 'insert into mailboxes_seen values (?, ?)', mailbox, new Date(now - ago * MINUTE).toISOString());
  run(database, "insert into chat_marks values ('member', 'pinned', 'direct:second', 0)");
  run(database, "insert into chat_marks values ('member', 'archived', 'direct:admin', 0)");
}

function addExample(platform: Platform, message: ExampleMessage, target: string, now: number, earlier: readonly string[]): string {
  const { from, ago, text = '', files, answers, reactions = {}, edited, call, isSealed, ...contents } = message;
  const sentAt = new Date(now - ago * MINUTE).toISOString();
  const conversation = requireConversation(platform, from, target);
  const site = `http://localhost:${platform.settings.port}`;
  const added = {
    ...contents,
    person: from,
    body: text.replace('{site}', site),
    sentAt,
    replyTo: answers === undefined ? undefined : earlier[answers],
    files: files?.().map((file) => keep(platform, file)),
    call: call && { id: `call-${from}-${ago}`, code: 'a1b2c3d4e5', audio: call.audio },
  };
  const id = isSealed ? addSealed(platform, conversation, added) : addMessage(platform, conversation, added);
  if (call) {
    const rung = [`call-${from}-${ago}`, conversation.id, from, sentAt, call.audio ? 1 : 0, call.answered ? 1 : 0];
    run(
      platform.database,
      'insert into rung_calls (id, conversation, caller, rang_at, audio, answered) values (?, ?, ?, ?, ?, ?)',
      ...rung,
    );
  }
  if (edited) run(platform.database, 'update messages set edited_at = ? where id = ?', sentAt, id);
  for (const [mailbox, emoji] of Object.entries(reactions))
    run(platform.database, 'insert into message_reactions values (?, ?, ?)', id, mailbox, emoji);
  return id;
}

let files = 0;
function keep({ settings }: Platform, { name, contentType, bytes }: NewAttachment): MessageFile {
  const voice = contentType.startsWith('audio/');
  files += 1;
  return {
    id: `example-${files}`,
    name,
    content_type: contentType,
    size: bytes.length,
    digest: keepBytes(settings, FILES, bytes),
    voice: voice ? 1 : 0,
    duration: voice ? Math.round(bytes.length / 1600) / 10 : null,
  };
}

/** A long talk between two example members, each line an hour after the one before, ending where their chat began so far. */
export function addManyMessages(platform: Platform): void {
  const { database } = platform;
  const conversation = requireConversation(platform, 'member', directConversationKey('second'));
  const first = row<{ at: string | null }>(database, 'select min(sent_at) as at from messages where conversation = ?', conversation.id)?.at;
  const end = first ? Date.parse(first) : Date.now();
  const count = 250;
  inOneStep(database, () => {
    for (let index = 0; index < count; index += 1) {
      const from = index % 2 === 0 ? 'second' : 'member';
      const sentAt = new Date(end - (count - index) * 60 * MINUTE).toISOString();
      const target = directConversationKey(from === 'member' ? 'second' : 'member');
      addMessage(platform, requireConversation(platform, from, target), { person: from, body: LINES[index % LINES.length]!, sentAt });
    }
  });
}
