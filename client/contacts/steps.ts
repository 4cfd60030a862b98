// What an address, or another window, can ask of the address book once it is open.
import { services } from '#page/services.ts';
import { loadContacts } from './address-book.ts';
import { openContactEditor, openNewContact } from './editor.ts';
import { openCard } from './open-card.ts';
import { state } from './state.ts';

/** The action that launch parameters ask for, if they ask for any. */
export function contactStep(params: URLSearchParams): (() => unknown) | undefined {
  const id = params.get('contact');
  switch (params.get('step')) {
    case 'kyc':
      return () => services.identity?.openKycPanel();
    case 'shop':
      return () => services.memberships?.openShopMembership();
    case 'sync':
      return () => services.contacts?.toggleContactSyncMenu?.(true);
    case 'new':
      return () => openNewContact({ isFromElsewhere: true });
    case 'edit':
      return id ? () => editContact(id, params.get('for') === 'letter') : undefined;
    default:
      return undefined;
  }
}

async function editContact(id: string, forLetter: boolean): Promise<void> {
  const before = openCard();
  // A list that cannot be had says so itself.
  await loadContacts({ propagate: true }).catch(() => {});
  const contact = state.contacts.find((one) => one.id === id);
  if (!contact || openCard() !== before) return;
  openContactEditor(contact, { forLetter });
}
