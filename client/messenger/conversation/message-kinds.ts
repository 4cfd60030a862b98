// What a bubble shows, by what its message is.
import { readAddress } from '#page/rules/read-address.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { messenger } from '../given.ts';
import { callCard } from '../office-calls/call-card.ts';
import { showDocument } from '../popup/document-popup.ts';
import { KIND_NAMES, type KindName, type MessageKinds } from '../rules/message-kinds.ts';
import { invitationOf, plainOf } from '../rules/message-text.ts';
import type { ChatMessage } from '../rules/records.ts';
import { state } from '../state.ts';
import { stickerImage } from '../stickers/sticker-image.ts';
import { contactCard } from './contact-card.ts';

type Drawing<Name extends KindName> = (held: MessageKinds[Name], message: ChatMessage) => HTMLElement | undefined;

/** Nothing is drawn of what can't be shown here: the message's words stand there then. */
const DRAWINGS: { [Name in KindName]: Drawing<Name> } = {
  invitation(_, message) {
    const invitation = invitationOf(message, state.meetingInvitations);
    const isInvited = invitation && invitation.invitee.profileId !== message.senderProfileId;
    return isInvited ? messenger.invitationCard(invitation) : undefined;
  },
  sticker: (sticker) => (sticker.image ? stickerOf(sticker) : undefined),
  card: (card, { id }) => businessCard(id, card),
  contact: (contact, message) => contactCard(message, contact),
  call: (call) => (call.code ? callCard(call) : undefined),
  sealed: sealedTile,
};

/** What stands in the bubble, from its top down. The kind marks the `article` with its class. */
export function contentOf(message: ChatMessage, article: HTMLElement, header: Node[], files: HTMLElement | undefined): Node[] {
  const below = files ? [files] : [];
  for (const name of KIND_NAMES) {
    const held = message[name];
    const drawn = held && (DRAWINGS[name] as Drawing<KindName>)(held, message);
    if (!drawn) continue;
    article.classList.add(`chat-${name}-message`);
    return [...header, drawn, ...below];
  }
  const words = message.invitation ? plainOf(message, state.meetingInvitations) : message.body;
  return [...header, ...below, ...(words || !files ? [h('p', { dir: 'auto' }, words)] : [])];
}

/** The address came with a message: it may lead to a page, and do nothing else. */
const isWebAddress = (address: string): boolean => /^https?:$/.test(readAddress(address, location.href)?.protocol ?? '');

function stickerOf({ id, image, label, credit, view3d, href }: NonNullable<ChatMessage['sticker']>): HTMLElement {
  const isOwn = /^(?:own|library):/.test(id);
  const opens = view3d || (href && isWebAddress(href));
  const press = (event: Event): void => {
    const button = event.currentTarget as HTMLElement;
    if (view3d) messenger.showSticker3d(button, view3d);
    else if (href && opens) {
      const isOpen = window.zuntDesktopWindow?.(href, { name: 'sticker', title: label || 'ZUNT Land' });
      if (!isOpen) location.assign(href);
    }
  };
  return h(
    'button',
    {
      class: `chat-sticker${isOwn ? ' is-own' : ''}${opens ? '' : ' is-still'}`,
      type: 'button',
      title: [label, credit].filter(Boolean).join(' · '),
      onclick: press,
    },
    stickerImage(image, label || 'Sticker'),
    view3d && h('span', { class: 'badge' }, '3D'),
  );
}

function businessCard(id: string, { name }: NonNullable<ChatMessage['card']>): HTMLElement {
  const where = new URLSearchParams({ profile: state.profile, target: state.messageTarget });
  return h('iframe', {
    class: 'chat-business-card',
    loading: 'lazy',
    src: `/api/message-card-view/${encodeURIComponent(id)}?${where}`,
    title: [name, 'Cardwright'].filter(Boolean).join(' · '),
  });
}

function sealedTile({ qr, token }: NonNullable<ChatMessage['sealed']>): HTMLElement {
  const open = (event: Event): void => {
    event.stopPropagation();
    showDocument(`/mail/encrypted/${encodeURIComponent(token)}`, 'Encrypted message', { isPage: true });
  };
  return h(
    'button',
    { class: 'chat-sealed', type: 'button', 'aria-label': 'Encrypted message - open it', onclick: open },
    h('span', { class: 'chat-sealed-lines', 'aria-hidden': 'true' }, h('i'), h('i'), h('i')),
    h('img', { src: qr, alt: '' }),
    h('strong', {}, icon('i-lock'), 'Encrypted message'),
    h('small', {}, 'Tap, or scan the QR, to read it'),
  );
}
