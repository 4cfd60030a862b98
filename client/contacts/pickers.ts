// Search fields that pick a contact from a short list below them.

import { meantBy, namedAs } from '#page/rules/named.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { isCommand } from '#ui/is-command.ts';
import { $ } from './dom.ts';
import { isEmail, type StoredContact } from './rules/contact.ts';
import { matchContacts } from './rules/contact-list.ts';
import { state } from './state.ts';

interface PickerWays {
  /** Everybody is offered where it doesn't say. */
  isOffered?(contact: StoredContact): boolean;
  /** Where several are picked, one after the other, a whole address that nobody has counts as well. */
  takeAddress?(address: string): unknown;
  /** Whoever is picked brings up a question, which the blank behind a Tab would answer. */
  asks?: boolean;
}

/** Makes a search field pick contacts. */
export function wireContactPicker(
  search: HTMLInputElement,
  matches: HTMLElement,
  picked: (contact: StoredContact) => unknown,
  { isOffered = () => true, takeAddress, asks = false }: PickerWays = {},
): void {
  const hide = (): void => {
    matches.hidden = true;
  };
  const done = (): void => {
    search.value = '';
    // What was said about the name goes with it.
    search.dispatchEvent(new Event('change'));
    hide();
  };
  const matching = (): StoredContact[] => (search.value.trim() ? matchContacts(state.contacts, search.value).filter(isOffered) : []);
  const pick = (contact: StoredContact): void => {
    done();
    // The row that had the keyboard is gone, and the next one is looked for here. On a touch screen the keys would cover who was picked.
    if (matchMedia('(pointer: fine)').matches) search.focus({ preventScroll: true });
    picked(contact);
  };
  const draw = (): void => {
    const found = matching();
    matches.replaceChildren(...found.map((contact) => matchRow(contact, () => pick(contact))));
    matches.hidden = found.length === 0;
    // At the end of a phone's form they open below what is seen.
    if (found.length > 0) matches.scrollIntoView({ block: 'nearest' });
  };
  for (const type of ['input', 'focus']) search.addEventListener(type, draw);
  search.addEventListener('keydown', (event) => {
    const { key, shiftKey } = event;
    if (key === 'ArrowDown' && !matches.hidden) {
      event.preventDefault();
      (matches.firstElementChild as HTMLElement).focus();
    }
    const isTab = key === 'Tab' && !shiftKey && !asks;
    if (!isTab && key !== 'Enter') return;
    const typed = search.value.trim();
    const named = namedAs(typed, state.contacts);
    // Whoever is named and can't be picked here is nobody with a longer name.
    const found = named.length > 0 ? named.filter(isOffered) : matching();
    const known = found.find(({ email }) => email.toLowerCase() === typed.toLowerCase());
    const isNewAddress = !known && isEmail(typed);
    if (isNewAddress && takeAddress) {
      event.preventDefault();
      done();
      takeAddress(typed);
      return;
    }
    const chosen = known ?? (isTab ? !isNewAddress && meantBy(typed, found) : found[0]);
    // By Enter the form around must not be saved, and where several are picked the next name may follow.
    if (!isTab || (takeAddress && chosen)) event.preventDefault();
    // Of several people of one name the list asks which is meant.
    if (!isTab && !known && namedAs(typed, found).length > 1) {
      draw();
      (matches.firstElementChild as HTMLElement).focus();
    } else if (chosen) pick(chosen);
  });
  // Whoever writes on there would pick the first one with their next Enter.
  matches.addEventListener('keydown', (event) => event.key.length === 1 && !isCommand(event) && search.focus());
  // Whoever goes on by keyboard would write beneath it.
  for (const type of ['click', 'focusin'])
    document.addEventListener(type, ({ target }) => {
      if (target !== search && !matches.contains(target as Node)) hide();
    });
}

function matchRow({ name, email, organization }: StoredContact, pick: () => void): HTMLElement {
  const detail = [organization, email].filter(Boolean).join(' · ');
  const pressed = (event: KeyboardEvent): void => {
    const row = event.currentTarget as HTMLElement;
    const next = { ArrowDown: row.nextElementSibling, ArrowUp: row.previousElementSibling }[event.key];
    if (event.key === 'Enter') pick();
    else if (next) (next as HTMLElement).focus();
    else return;
    event.preventDefault();
  };
  return h(
    'li',
    { tabindex: 0, onclick: pick, onkeydown: pressed },
    h('strong', {}, name || email || 'Unnamed contact'),
    detail && h('small', {}, detail),
  );
}

/** Shows the private team member of the open contact, and lets them go. */
export function renderContactEditorTeamMemberSelected(id: string): void {
  const chip = $('#contactEditorTeamMemberSelected');
  chip.hidden = !id;
  if (!id) {
    chip.replaceChildren();
    return;
  }
  const clear = (): void => {
    $('#contactEditorTeamMember').value = '';
    renderContactEditorTeamMemberSelected('');
    $('#contactEditorTeamMemberSearch').focus();
  };
  chip.replaceChildren(
    h(
      'span',
      { class: 'chip contact-chip' },
      state.contacts.find((contact) => contact.id === id)?.name ?? `Contact ${id}`,
      h('button', { type: 'button', 'aria-label': 'Clear private team member', title: 'Clear', onclick: clear }, icon('i-x')),
    ),
  );
}

function chooseTeamMember({ id }: StoredContact): void {
  $('#contactEditorTeamMember').value = id;
  renderContactEditorTeamMemberSelected(id);
}

/** The private team member of the open contact. Whoever else picks a contact wires their own field. */
export function wireTeamMemberPicker(): void {
  wireContactPicker($('#contactEditorTeamMemberSearch'), $('#contactEditorTeamMemberMatches'), chooseTeamMember);
}

/** Whoever typed a name may save at once. */
export function takeNamedTeamMember(): void {
  const search = $('#contactEditorTeamMemberSearch');
  const meant = meantBy(search.value, matchContacts(state.contacts, search.value));
  if (!meant) return;
  search.value = '';
  chooseTeamMember(meant);
}
