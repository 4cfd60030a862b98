// The card of somebody who was passed on in a chat.
import { shownPicture } from '#contacts/rules/shown-picture.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { messenger } from '../given.ts';
import { chatPlace } from '../place.ts';
import { own } from '../rules/message-text.ts';
import type { ChatMessage, ForwardedContact } from '../rules/records.ts';
import { state } from '../state.ts';
import '#page/people/contact-card.css';

const joined = (separator: string, ...parts: (string | undefined)[]): string => parts.filter(Boolean).join(separator);

export function contactCard(message: ChatMessage, contact: ForwardedContact): HTMLElement {
  const { name, picture, member, jobTitle, organization, phones = [], emails = [], street, postalCode, city, region, country } = contact;
  const face = h('span', { class: 'avatar chat-avatar', 'aria-hidden': 'true' });
  messenger.renderChatAvatar(face, { name, face: shownPicture(picture) });
  const place = joined(', ', street, joined(' ', postalCode, city), region, country);
  const details = member ? [] : [joined(', ', jobTitle, organization), ...[...phones, ...emails].map(({ value }) => value), place];
  return h(
    'div',
    { class: 'chat-contact-card' },
    face,
    h('strong', {}, name),
    details.filter(Boolean).map((detail) => h('span', {}, detail)),
    !own(message, state) && saveButton(message, contact),
  );
}

function saveButton(message: ChatMessage, { member, emails }: ForwardedContact): HTMLButtonElement {
  const address = emails?.[0]?.value.toLowerCase();
  const isKnown = !!member && !!address && state.contacts.some(({ email }) => email?.toLowerCase() === address);
  const button = h('button', { class: 'button', type: 'button' }, isKnown ? 'Accepted' : member ? 'Accept' : 'Save');
  button.disabled = isKnown;
  button.addEventListener('click', async (event) => {
    event.stopPropagation();
    button.disabled = true;
    const { profile, target } = chatPlace();
    try {
      const body = JSON.stringify({ profile, message: message.id, target });
      const { merged } = await api<{ merged?: boolean }>('/api/contact-forward/save', { method: 'POST', body });
      button.textContent = member ? 'Accepted' : 'Saved';
      if (!member) toast(merged ? 'Added to the contact you have' : 'Saved in your Vadozud Evereravo');
    } catch (failure) {
      button.disabled = false;
      toast((failure as Error).message, 'error');
    }
  });
  return button;
}
