// What an administrator typed beside a button of its own and did not press. Saving the card doesn't do it, and would look as if it had.
import { namedAs, onlyOne } from '#page/rules/named.ts';
import { $ } from '../dom.ts';
import { addContactEditorManager, resolveContactLabelForEmail } from '../managers.ts';
import { isEmail } from '../rules/contact.ts';
import { state } from '../state.ts';
import { isPasswordSet } from './password-card.ts';

/** Ends the save. The form says why at the field that it is about. */
export function wrong({ name }: HTMLInputElement | HTMLSelectElement, words: string): never {
  throw Object.assign(new Error(words), { field: name });
}

/** What stands in a field that this card doesn't show, such as a password manager's, nobody could empty. */
const shownIn = (field: HTMLInputElement): string => (field.closest('#contactProvision [hidden]') ? '' : field.value.trim());

export function requireNothingUndone(): void {
  const [password, address, manager] = [$('#contactEditorResetPassword'), $('#contactEditorLinkAddress'), $('#contactEditorManagerSearch')];
  if (shownIn(password) && !isPasswordSet()) wrong(password, 'This password is not set yet. Press "Set password", or empty the field.');
  if (shownIn(address)) wrong(address, 'This address is not linked yet. Press "Link", or empty the field.');
  const typed = shownIn(manager);
  if (!typed) return;
  // Whoever typed a whole name may save at once.
  const meant = onlyOne(namedAs(typed, state.contacts))?.email || typed;
  if (!isEmail(meant)) wrong(manager, 'Choose somebody from the list, or write a whole address.');
  addContactEditorManager(meant, resolveContactLabelForEmail(meant));
  manager.value = '';
}
