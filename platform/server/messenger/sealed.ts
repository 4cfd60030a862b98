// Encrypted messages. The conversation holds a picture of the way to them; what they say is kept locked, and shown on a page of its own
// to those who belong to the conversation.
import QRCode from 'qrcode';
import type { ChatMessage } from '#messenger/rules/records.ts';
import { inOneStep, row, rows, run } from '../base/database.ts';
import { answerFile, keptFile } from '../base/kept-files.ts';
import { escapeText, page } from '../base/pages.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { lock, unlock } from '../base/secrets.ts';
import { newToken } from '../base/sessions.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { type Conversation, keyFor, nameOf, requireConversation } from './conversations.ts';
import { addMessage, FILES, findMessage, type MessageFile, type NewMessage } from './store.ts';

export const sealedTables =
  'create table sealed_messages (token text primary key, message text not null references messages on delete cascade, words text not null);';

/** What the conversation shows in the place of an encrypted message. */
function sealFor(origin: string): NonNullable<ChatMessage['sealed']> {
  const token = newToken();
  return { token, qr: codePicture(`${origin}/mail/encrypted/${token}`) };
}

function codePicture(text: string): string {
  const { size, data } = QRCode.create(text).modules;
  const lines = Array.from({ length: size }, (_, y) => {
    const line = [...data.subarray(y * size, (y + 1) * size)].map((isDark) => (isDark ? '#' : ' ')).join('');
    return [...line.matchAll(/#+/g)].map(({ index, 0: dark }) => `M${index} ${y}h${dark.length}v1h-${dark.length}z`).join('');
  });
  const edge = `-2 -2 ${size + 4} ${size + 4}`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${edge}" shape-rendering="crispEdges"><path fill="#fff" d="M-2-2h${size + 4}v${size + 4}h-${size + 4}z"/><path d="${lines.join('')}"/></svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(picture).toString('base64')}`;
}

/** Adds a message whose words and files are read on its own page alone. */
export function addSealed(platform: Platform, conversation: Conversation, { body, ...message }: NewMessage, origin: string): string {
  const sealed = sealFor(origin);
  return inOneStep(platform.database, () => {
    const id = addMessage(platform, conversation, { ...message, body: '', sealed });
    run(platform.database, 'insert into sealed_messages values (?, ?, ?)', sealed.token, id, lock(platform, body));
    return id;
  });
}

interface Sealed {
  message: string;
  conversation: string;
  sender: string;
  sent_at: string;
  words: string;
}

export function sealedRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  function requireSealed(asked: Asked): Sealed {
    const found = row<Sealed>(
      database,
      'select message, conversation, sender, sent_at, words from sealed_messages join messages on messages.id = message where token = ?',
      asked.req.param('token') ?? '',
    );
    const mayRead = mailboxesOf(platform, asked.get('person')).some(({ id }) => {
      const isMember =
        found && row(database, 'select 1 from conversation_members where conversation = ? and mailbox = ?', found.conversation, id);
      return isMember && findMessage(platform, requireConversation(platform, id, keyFor(found.conversation, id)), found.message);
    });
    return found && mayRead ? found : refuse(404, 'This message is no longer there.');
  }
  const filesOf = ({ message }: Sealed): MessageFile[] =>
    rows(database, 'select * from message_files where message = ? order by place', message);

  app.get('/mail/encrypted/:token', (asked) => {
    const sealed = requireSealed(asked);
    const links = filesOf(sealed).map(
      ({ name }, place) => `<a class="button" href="/mail/encrypted/${asked.req.param('token')}/${place}" download>${escapeText(name)}</a>`,
    );
    const words = { sender: nameOf(platform, sealed.sender), sentAt: sealed.sent_at, text: unlock(platform, sealed.words) };
    return page(asked, platform, 'sealed-message', { words, part: links.join('') });
  });

  app.get('/mail/encrypted/:token/:place', (asked) => {
    const file = filesOf(requireSealed(asked))[Number(asked.req.param('place'))];
    if (!file) refuse(404, 'This file is no longer there.');
    return answerFile(asked, keptFile(settings, FILES, file.digest), { digest: file.digest, name: file.name, type: file.content_type });
  });
}
