// Encrypted messages. The conversation holds a picture of the way to them; what they say is kept locked, and shown on a page of its own
// to those who belong to the conversation.

import QRCode from 'qrcode';
import { shownPicture } from '#contacts/rules/shown-picture.ts';
import { heldIn, KIND_NAMES, type MessageKinds, type SealableKind } from '#messenger/rules/message-kinds.ts';
import { inOneStep, row, rows, run } from '../base/data/database.ts';
import { lock, unlock } from '../base/data/secrets.ts';
import { answerFile, keptFile } from '../base/files/kept-files.ts';
import { newToken } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { escapeText, page } from '../base/site/pages.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { type Conversation, keyFor, nameOf, requireConversation } from './conversations.ts';
import { sentCardPage } from './sent-cards.ts';
import { addMessage, FILES, findMessage, type MessageFile, type NewMessage } from './store.ts';

export const sealedTables =
  'create table sealed_messages (token text primary key, message text not null references messages on delete cascade, words text not null);';
/** What such a message holds beside its words, locked as they are. */
export const sealedContentsTables = "alter table sealed_messages add column held text not null default '';";
type Held = Partial<Pick<MessageKinds, SealableKind>>;

function codePicture(text: string): string {
  const { size, data } = QRCode.create(text).modules;
  const lines = Array.from({ length: size }, (_, y) => {
    const line = [...data.subarray(y * size, (y + 1) * size)].map((isDark) => (isDark ? '#' : ' ')).join('');
    return [...line.matchAll(/#+/g)].map(({ index, 0: dark }) => `M${index} ${y}h${dark.length}v1h-${dark.length}z`).join('');
  });
  const edge = `-2 -2 ${size + 4} ${size + 4}`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${edge}" shape-rendering="crispEdges"><path fill="#fff" d="M-2-2h${size + 4}v${size + 4}h-${size + 4}z"/><path d="${lines.join('')}"/></svg>`;
}

/** Adds a message that is read on its own page alone. */
export function addSealed(platform: Platform, conversation: Conversation, { body, ...message }: NewMessage): string {
  const token = newToken();
  const held = heldIn(message);
  for (const name of KIND_NAMES) delete message[name];
  return inOneStep(platform.database, () => {
    const id = addMessage(platform, conversation, { ...message, body: '', sealed: { token, qr: '' } });
    run(
      platform.database,
      'insert into sealed_messages (token, message, words, held) values (?, ?, ?, ?)',
      token,
      id,
      lock(platform, body),
      lock(platform, JSON.stringify(held)),
    );
    return id;
  });
}

const unlockHeld = (platform: Platform, { held }: Pick<Sealed, 'held'>): Held => (held ? (JSON.parse(unlock(platform, held)) as Held) : {});

/** The card of somebody who was passed on in an encrypted message. */
export function sealedContact(platform: Platform, message: string): Held['contact'] {
  const found = row<Sealed>(platform.database, 'select held from sealed_messages where message = ?', message);
  return found && unlockHeld(platform, found).contact;
}

interface Sealed {
  token: string;
  message: string;
  conversation: string;
  sender: string;
  sent_at: string;
  words: string;
  held: string;
}

/** With the mailbox to which it came. */
type Opened = Sealed & { reader: string };
const addressOf = ({ token }: Sealed): string => `/mail/encrypted/${token}`;

type Part<Name extends SealableKind> = (held: MessageKinds[Name], sealed: Opened) => string;
/** What the message's own page shows of each kind. */
const PARTS: { [Name in SealableKind]: Part<Name> } = {
  sticker: ({ image, label }) => `<img class="sealed-sticker" src="${escapeText(image)}" alt="${escapeText(label || 'Sticker')}">`,
  card: ({ name }, sealed) =>
    `<iframe class="sealed-card" src="${addressOf(sealed)}/card" title="${escapeText(name || 'Business card')}"></iframe>`,
  contact: contactPart,
};

function contactPart(contact: MessageKinds['contact'], { message, conversation, sender, reader }: Opened): string {
  const { name, picture, member, jobTitle, organization, phones = [], emails = [], street, postalCode, city, region, country } = contact;
  const line = (separator: string, ...parts: (string | undefined)[]): string => parts.filter(Boolean).join(separator);
  const place = line(', ', street, line(' ', postalCode, city), region, country);
  const details = [line(', ', jobTitle, organization), ...[...phones, ...emails].map(({ value }) => value), place].filter(Boolean);
  const where = `data-profile="${reader}" data-target="${escapeText(keyFor(conversation, reader))}" data-message="${message}"`;
  const save = `<button id="saveContact" class="button" type="button" ${where}>${member ? 'Accept' : 'Save'}</button>`;
  const face = shownPicture(picture);
  return [
    '<section class="chat-contact-card">',
    face && `<img class="avatar" src="${escapeText(face)}" alt="">`,
    `<strong>${escapeText(name)}</strong>`,
    ...(member ? [] : details).map((detail) => `<span>${escapeText(detail)}</span>`),
    sender !== reader && save,
    '</section>',
  ]
    .filter(Boolean)
    .join('');
}

export function sealedRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  function requireSealed(asked: Asked): Opened {
    const found = row<Sealed>(
      database,
      'select token, message, conversation, sender, sent_at, words, held from sealed_messages join messages on messages.id = message where token = ?',
      asked.req.param('token') ?? '',
    );
    const reader = mailboxesOf(platform, asked.get('person')).find(({ id }) => {
      const isMember =
        found && row(database, 'select 1 from conversation_members where conversation = ? and mailbox = ?', found.conversation, id);
      return isMember && findMessage(platform, requireConversation(platform, id, keyFor(found.conversation, id)), found.message);
    });
    return found && reader ? { ...found, reader: reader.id } : refuse(404, 'This message is no longer there.');
  }
  const filesOf = ({ message }: Sealed): MessageFile[] =>
    rows(database, 'select * from message_files where message = ? order by place', message);

  app.get('/mail/encrypted/:token', (asked) => {
    const sealed = requireSealed(asked);
    const address = addressOf(sealed);
    const held = unlockHeld(platform, sealed);
    const links = filesOf(sealed).map(({ name }, place) => `<a class="button" href="${address}/${place}" download>${escapeText(name)}</a>`);
    const words = { sender: nameOf(platform, sealed.sender), sentAt: sealed.sent_at, text: unlock(platform, sealed.words) };
    const parts = (Object.keys(PARTS) as SealableKind[]).map((name) =>
      held[name] ? (PARTS[name] as Part<SealableKind>)(held[name], sealed) : '',
    );
    if (links.length > 0) parts.push(`<div class="actions">${links.join('')}</div>`);
    return page(asked, platform, 'sealed-message', { words, part: parts.join('') });
  });

  // It leads to where its reader is: only their browser knows by which name they came.
  app.get('/mail/encrypted/:token/code', (asked) => {
    const address = `${openedAt(asked)}/mail/encrypted/${encodeURIComponent(asked.req.param('token'))}`;
    asked.header('Cache-Control', 'private, max-age=31536000');
    return asked.body(codePicture(address), 200, { 'Content-Type': 'image/svg+xml' });
  });

  app.get('/mail/encrypted/:token/card', (asked) => {
    const { card } = unlockHeld(platform, requireSealed(asked));
    return card ? sentCardPage(asked, platform, card) : refuse(404, 'This card is no longer here.');
  });

  app.get('/mail/encrypted/:token/:place', (asked) => {
    const file = filesOf(requireSealed(asked))[Number(asked.req.param('place'))];
    if (!file) refuse(404, 'This file is no longer there.');
    return answerFile(asked, keptFile(settings, FILES, file.digest), { digest: file.digest, name: file.name, type: file.content_type });
  });
}
