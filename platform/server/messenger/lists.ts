// What the chat list shows: each conversation's latest message, calls, and how a member has arranged the chats.
import { createHash } from 'node:crypto';
import { isGroupKey } from '#messenger/rules/conversations.ts';
import type { CallLogEntry, CallsAnswer, ChatLatest, LatestAnswer, ListsAnswer, PinsAnswer } from '#messenger/rules/records.ts';
import { inOneStep, rows, run } from '../base/data/database.ts';
import { kept, keptWhile } from '../base/data/kept.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { namesOfMailboxes, requireMailbox } from '../mail/mailboxes.ts';
import { block, blockedBy, chatsMark, keyFor, requireConversation } from './conversations.ts';
import { areHere, markSeen } from './seen.ts';
import { clearConversation, emptyGroups, latestOf } from './store.ts';
import { wordsOf } from './words.ts';

const MOST_PINNED = 5;
const MOST_CALLS = 200;
const keys = list(textUpTo(200));

export function listRoutes(app: App, platform: Platform): void {
  const { database } = platform;

  app.get('/api/messages/latest', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    markSeen(platform, id);
    const mark = String(chatsMark(platform, id));
    const { chats, partners } = keptWhile(database, `chats of ${id}`, mark, () => {
      const all = chatsOf(id);
      return { chats: all, partners: all.map(({ partner }) => partner) };
    });
    const here = areHere(platform, id, partners);
    // Mostly it is the same as the last time, and packed.
    const bytes = kept(
      database,
      `latest of ${id}`,
      () => {
        const names = namesOfMailboxes(database);
        const latest: ChatLatest = {};
        chats.forEach(({ key, entry }, place) => {
          latest[key] = { ...entry, sender: names.get(entry.senderProfileId) ?? '', online: here[place]! };
        });
        return new TextEncoder().encode(JSON.stringify({ latest, arranged: arrangedMark(id) } satisfies LatestAnswer));
      },
      `${mark} ${here}`,
    );
    return answerUnlessKept(asked, bytes, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' });
  });

  app.get('/api/messages/calls', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    const found = kept(database, `calls of ${id}`, () =>
      rows<{ id: string; conversation: string; rang_at: string; audio: number; rings_until: number; unheard: number }>(
        database,
        `select rung_calls.id, rung_calls.conversation, rang_at, audio, rings_until, caller <> ?1 and answered = 0
           and not exists (select 1 from declined_calls where call = rung_calls.id and mailbox = ?1)
           and (rung_calls.conversation like 'group:%' or not exists (select 1 from blocked_members where mailbox = ?1 and blocked = caller)) as unheard
         from rung_calls join conversation_members on conversation_members.conversation = rung_calls.conversation
         where mailbox = ?1 order by rang_at desc limit ?2`,
        id,
        MOST_CALLS,
      ),
    );
    const now = Date.now();
    const calls = found.map(
      (call): CallLogEntry => ({
        id: call.id,
        key: keyFor(call.conversation, id),
        at: call.rang_at,
        missed: call.unheard === 1 && call.rings_until <= now,
        audio: call.audio === 1,
      }),
    );
    return asked.json({ calls } satisfies CallsAnswer);
  });

  app.get('/api/messages/lists', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    return asked.json({ archived: marked(id, 'archived'), blocked: blockedBy(database, id) } satisfies ListsAnswer);
  });

  app.get('/api/messages/pins', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    return asked.json({ pins: marked(id, 'pinned') } satisfies PinsAnswer);
  });

  app.put('/api/messages/pins', async (asked) => {
    const { profile, pins } = await readFields(asked, { profile: text, pins: keys });
    const { id } = requireMailbox(platform, asked.get('person'), profile);
    if (pins.length > MOST_PINNED) refuse(400, `Up to ${MOST_PINNED} chats are pinned.`);
    mark(id, 'pinned', pins);
    return asked.json({ pins: marked(id, 'pinned') } satisfies PinsAnswer);
  });

  app.put('/api/messages/archived', async (asked) => {
    const { profile, archived } = await readFields(asked, { profile: text, archived: keys });
    const { id } = requireMailbox(platform, asked.get('person'), profile);
    mark(id, 'archived', archived);
    return asked.json({ archived: marked(id, 'archived') });
  });

  app.post('/api/messages/conversation', async (asked) => {
    const { profile, target, action, upTo } = await readFields(asked, {
      profile: text,
      target: text,
      upTo: text,
      action: oneOf('delete', 'block', 'unblock'),
    });
    const { id } = requireMailbox(platform, asked.get('person'), profile);
    const conversation = requireConversation(platform, id, target);
    if (action === 'delete') {
      clearConversation(platform, conversation, upTo);
      return asked.json({});
    }
    const [other] = conversation.others;
    if (conversation.isGroup || !other) refuse(400, 'Only a member can be blocked.');
    block(database, id, other, action === 'block');
    return asked.json({ blocked: blockedBy(database, id) });
  });

  interface Chat {
    key: string;
    /** Empty for a group. */
    partner: string;
    /** Without what people can change meanwhile: their names, and whether they are here. */
    entry: ChatLatest[string];
  }
  function chatsOf(mailbox: string): Chat[] {
    const often = new Map(
      rows<{ conversation: string; often: number }>(
        database,
        `select conversation, count(*) as often from (select conversation from messages where sender = ? order by sent_at desc limit 100) group by conversation`,
        mailbox,
      ).map((one) => [one.conversation, one.often]),
    );
    const written = latestOf(platform, mailbox).map(({ conversation, unread, message }): Chat => {
      const key = keyFor(conversation, mailbox);
      const entry = {
        sentAt: message.sentAt,
        kind: message.deletedAt ? 'deleted' : message.call ? 'call' : 'message',
        own: message.senderProfileId === mailbox,
        sender: '',
        senderProfileId: message.senderProfileId,
        text: wordsOf(message),
        unread,
        online: false,
        often: often.get(conversation) ?? 0,
      } as const;
      return { key, partner: isGroupKey(key) ? '' : key.slice('direct:'.length), entry };
    });
    const empty = emptyGroups(platform, mailbox).map(({ conversation, joinedAt }): Chat => {
      const nothing = { kind: 'message', own: false, sender: '', senderProfileId: '', unread: 0, online: false, often: 0 } as const;
      return { key: keyFor(conversation, mailbox), partner: '', entry: { ...nothing, sentAt: joinedAt, text: 'New group' } };
    });
    return [...written, ...empty];
  }

  /** Changes with everything that this mailbox has arranged, on whatever device. */
  const arrangedMark = (mailbox: string): string =>
    kept(database, `arranged by ${mailbox}`, () =>
      createHash('sha256')
        .update(JSON.stringify([marked(mailbox, 'pinned'), marked(mailbox, 'archived'), blockedBy(database, mailbox)]))
        .digest('base64url'),
    );

  type Mark = 'pinned' | 'archived';
  const marked = (mailbox: string, kind: Mark): string[] =>
    rows<{ conversation: string }>(
      database,
      'select conversation from chat_marks where mailbox = ? and kind = ? order by place',
      mailbox,
      kind,
    ).map(({ conversation }) => conversation);
  function mark(mailbox: string, kind: Mark, conversations: readonly string[]): void {
    inOneStep(database, () => {
      run(database, 'delete from chat_marks where mailbox = ? and kind = ?', mailbox, kind);
      [...new Set(conversations)].forEach(
        (conversation, place) => void run(database, 'insert into chat_marks values (?, ?, ?, ?)', mailbox, kind, conversation, place),
      );
    });
  }
}
