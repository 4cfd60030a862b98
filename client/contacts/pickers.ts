// Search fields that pick a contact from a short list below them.

import { meantBy } from '#page/rules/named.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { isEmail, type StoredContact } from './rules/contact.ts';
import { matchContacts } from './rules/contact-list.ts';
import { state } from './state.ts';

type Pick = (contact: StoredContact) => unknown;

/** Makes a search field pick contacts. With `onRawEmail` it also takes a whole address that somebody types. */
export function wireContactPicker(
  search: HTMLInputElement | null,
  matches: HTMLElement | null,
  onPickContact: Pick,
  allowRawEmail = false,
  onRawEmail?: (address: string) => unknown,
  filter: (contact: StoredContact) => boolean = () => true,
  isCommand = false,
): void {
  if (!search || !matches) return;
  const hide = (): void => {
    matches.hidden = true;
  };
  const done = (): void => {
    search.value = '';
    hide();
  };
  const matching = (): StoredContact[] => (search.value.trim() ? matchContacts(state.contacts, search.value).filter(filter) : []);
  const pick = (contact: StoredContact): void => {
    done();
    // The row that had the keyboard is gone, and the next one is looked for here. On a touch screen the keys would cover who was picked.
    if (matchMedia('(pointer: fine)').matches) search.focus({ preventScroll: true });
    onPickContact(contact);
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
    if (event.isComposing) return;
    if (event.key === 'ArrowDown' && !matches.hidden) {
      event.preventDefault();
      (matches.firstElementChild as HTMLElement).focus();
    }
    const typed = search.value.trim();
    const found = matching();
    const known = found.find(({ email }) => email.toLowerCase() === typed.toLowerCase());
    // Whoever types a name and goes on has chosen, unless that asks a question, which the next blank would answer.
    const isLeft = event.key === 'Tab' && !event.shiftKey && !isCommand;
    if (!isLeft && event.key !== 'Enter') return;
    const chosen = known ?? (isLeft ? !isEmail(typed) && meantBy(typed, found) : found[0]);
    const isRaw = allowRawEmail && !known && isEmail(typed);
    // By Enter the form around must not be saved, and where several are picked the next name may follow.
    if (!isLeft || (allowRawEmail && (isRaw || chosen))) event.preventDefault();
    if (isRaw) {
      done();
      onRawEmail?.(typed);
    } else if (chosen) pick(chosen);
  });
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

/** The private team member of the open contact. Whoever else picks a contact wires their own field. */
export function wireTeamMemberPicker(): void {
  const search = $('#contactEditorTeamMemberSearch');
  const choose = ({ id }: StoredContact): void => {
    $('#contactEditorTeamMember').value = id;
    renderContactEditorTeamMemberSelected(id);
  };
  wireContactPicker(search, $('#contactEditorTeamMemberMatches'), choose);
  // Whoever typed a name may save at once.
  const takeNamed = (): void => {
    const meant = meantBy(search.value, matchContacts(state.contacts, search.value));
    if (!meant) return;
    search.value = '';
    choose(meant);
  };
  search.form!.addEventListener('submit', takeNamed, { capture: true });
}
