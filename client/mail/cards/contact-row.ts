// In the editor of a contact: one's own card, sent by the ways on which the contact can be reached.
import { wholePhone } from '#contacts/rules/phone-numbers.ts';
import { phoneWays } from '#contacts/rules/reach.ts';
import type { StoredContact } from '#contacts/services.ts';
import { $$ } from '#page/dom.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { state } from '../state.ts';
import { sayAtContact } from './say.ts';
import { sendBusinessCardEmail, sendBusinessCardMessage, sendBusinessCardWhatsApp } from './send.ts';

interface CardSendTargets {
  email: string;
  /** As it is dialled from anywhere. */
  phone: string;
  /** The profile of a member. */
  member: string;
}

function contactSendTargets(contact: StoredContact | undefined = state.editingContact): CardSendTargets | undefined {
  if (!contact?.id) return undefined;
  const addresses = (contact.emails ?? []).map(({ value }) => value.trim()).filter(Boolean);
  const known = new Set(addresses.map((address) => address.toLowerCase()));
  const member = contact.id.startsWith('directory:')
    ? contact.id.slice('directory:'.length)
    : (state.messageDirectory.find(({ address }) => known.has(address.toLowerCase()))?.id ?? '');
  return {
    email: addresses[0] ?? '',
    phone:
      (contact.phones ?? [])
        .map(({ value }) => phoneWays(wholePhone(value, contact.country ?? '', navigator.language || 'en'))?.call.replace('tel:', ''))
        .find(Boolean) ?? '',
    member: member === state.profile ? '' : member,
  };
}

const choiceOfCard = () => $$<HTMLSelectElement>('#contactSendCardChoice')[0];

/** Whom the row's line speaks of. */
let spokenOf = '';

export function renderContactSendCard(): void {
  const [row] = $$('#contactSendCard');
  if (!row) return;
  const ways = contactSendTargets();
  const cards = state.businessCards;
  const hasCard = cards.length > 0;
  row.hidden = !ways || !Object.values(ways).some(Boolean);
  const shown: Record<string, boolean> = {
    make: !hasCard,
    message: hasCard && !!ways?.member,
    whatsapp: hasCard && !!ways?.phone,
    email: hasCard && !!ways?.email,
  };
  for (const control of row.querySelectorAll<HTMLElement>('[data-send-card]')) control.hidden = !shown[control.dataset.sendCard!];
  const choice = choiceOfCard()!;
  const before = choice.value;
  choice.replaceChildren(...cards.map(({ id, name }) => h('option', { value: id }, name)));
  if (cards.some(({ id }) => id === before)) choice.value = before;
  choice.hidden = cards.length < 2;
  const contact = state.editingContact?.id ?? '';
  if (row.hidden || contact !== spokenOf) $$('#contactSendCardStatus')[0]!.textContent = '';
  spokenOf = contact;
}

export async function sendCardToContact(control: HTMLButtonElement): Promise<void> {
  const way = control.dataset.sendCard;
  if (way === 'make') return services.shell?.openCardWindow();
  // A new address may be typed and not saved yet.
  const { editingContact } = state;
  const ways = contactSendTargets(editingContact && { ...editingContact, ...services.contacts?.contactAsTyped?.() });
  const card = state.businessCards.find(({ id }) => id === choiceOfCard()?.value) ?? state.businessCards[0];
  if (!ways || !card) return;
  const item = $$(`[data-card-id="${CSS.escape(card.id)}"]`)[0];
  const say = sayAtContact();
  // A new address may be nobody's here: the chat is still theirs.
  const member = ways.member || contactSendTargets()?.member;
  if (way === 'message') await sendBusinessCardMessage(card, `direct:${member}`, say);
  else if (way === 'whatsapp') await sendBusinessCardWhatsApp(card, item, control, { to: ways.phone, say });
  else await sendBusinessCardEmail(card, item, control, { to: ways.email, say });
}
