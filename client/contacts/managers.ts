// Who manages a team mailbox: picked from the contacts, or typed as a whole address.

import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { wireContactPicker } from './pickers.ts';
import { state } from './state.ts';

interface Manager {
  address: string;
  label: string;
}
let contactEditorManagers: Manager[] = [];
export const managers = (): readonly Manager[] => contactEditorManagers;

export function setContactEditorManagers(all: readonly Manager[]): void {
  contactEditorManagers = [...all];
  renderContactEditorManagerChips();
}

/** What the address book calls somebody; the address itself when it does not know them. */
export const resolveContactLabelForEmail = (email: string): string =>
  state.contacts.find((contact) => contact.email.toLowerCase() === email.toLowerCase())?.name ?? email;

export function addContactEditorManager(email: string, label = ''): void {
  const address = email.trim().toLowerCase();
  if (!address || contactEditorManagers.some((manager) => manager.address === address)) return;
  setContactEditorManagers([...contactEditorManagers, { address, label: label || address }]);
}

function renderContactEditorManagerChips(): void {
  const chip = (manager: Manager): HTMLElement => {
    const { address, label } = manager;
    const remove = (): void => {
      setContactEditorManagers(contactEditorManagers.filter((one) => one !== manager));
      // A refusal of theirs goes with them.
      $('#contactEditorManagerSearch').dispatchEvent(new Event('input'));
    };
    const button = h('button', { type: 'button', 'aria-label': `Remove ${label || address}`, onclick: remove }, icon('i-x'));
    return h('span', { class: 'chip contact-chip' }, label || address, button);
  };
  $('#contactEditorManagerChips').replaceChildren(...contactEditorManagers.map(chip));
}

/** Called once. */
export function wireManagerPicker(): void {
  wireContactPicker(
    $('#contactEditorManagerSearch'),
    $('#contactEditorManagerMatches'),
    ({ email, name }) => addContactEditorManager(email, name),
    { isOffered: ({ email }) => !!email, takeAddress: (address) => addContactEditorManager(address, address) },
  );
}
