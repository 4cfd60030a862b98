// What the assistant and the main page tell each other.

import { topFloatingDialog } from '#windows/window-stack.ts';
import { $$ } from './dom.ts';
import { services } from './services.ts';
import { state } from './state.ts';

/** Tells the assistant for which mailbox it acts. */
export function syncIxoActiveProfile(): void {
  const { dataset } = document.body;
  if (dataset.ixoProfile === state.profile) return;
  dataset.ixoProfile = state.profile;
  dispatchEvent(new Event('ixo:profile-changed'));
}

/** The Letter Creator and the address book have assistants of their own; the one in front takes what is typed into the assistant. */
window.__ixoTakeOverMessage = async (text) => {
  const front = topFloatingDialog() ?? $$('dialog[open]').at(-1);
  if (front?.id === 'letterCreatorDialog') return !!(await services.letter?.submitLetterIxoMessage(text));
  if (front?.id === 'contactIncubatorDialog') return !!(await services.contacts?.submitContactIxoMessage(text));
  return false;
};
