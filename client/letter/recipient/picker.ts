// Chooses from the contacts whom the letter goes to.
import type { StoredContact } from '#contacts/rules/contact.ts';
import { matchContacts } from '#contacts/rules/contact-list.ts';
import { announceFound } from '#page/drawing/announce.ts';
import { toast } from '#page/drawing/toast.ts';
import { meantBy, namedAs } from '#page/rules/named.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import type { WiringRow } from '#page/wiring.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { isLetter } from '#ui/is-command.ts';
import { whenHandsAreFree } from '#windows/keyboard/free-hands.ts';
import { $ } from '../dom.ts';
import { sameLetter } from '../owner.ts';
import { letterRecipientAddressIncomplete } from '../rules/address-block.ts';
import { goOnBelowAddress, letterRecipient, takeLetterRecipient } from './recipient.ts';

let follows = false;
/** Somebody was named before the address book was there: whether the same letter is still on the pages. */
let isAwaited: (() => boolean) | undefined;

function openLetterContactPicker(): void {
  $('#letterContactPicker').hidden = false;
  $('#letterManualContact').setAttribute('aria-expanded', 'true');
  if (!follows) void services.contacts?.followContacts(contactsCame);
  follows = true;
  isAwaited = undefined;
  if (page.contactsRead === false) void services.contacts?.loadContacts();
  renderResults();
  $('#letterContactPickerSearch').focus();
  // What was searched last gives way to the next name.
  $('#letterContactPickerSearch').select();
}

function closeLetterContactPicker(): void {
  $('#letterContactPicker').hidden = true;
  $('#letterManualContact').setAttribute('aria-expanded', 'false');
}

/** On a small screen the sheet would cover what is written. */
function leaveForLetter(): void {
  const sheet = $('#letterAbout');
  if (sheet.matches(':popover-open')) sheet.hidePopover();
  goOnBelowAddress();
}

function choose(contact: StoredContact): void {
  closeLetterContactPicker();
  takeLetterRecipient(contact);
}

/** What is typed there; not what was searched last, which is still marked. */
function typedName(): string {
  const { value, selectionStart, selectionEnd } = $('#letterContactPickerSearch');
  return selectionStart === selectionEnd ? value : '';
}

/** Whoever has typed a whole name means it, also where they go on by a press. Its address moves the text, which is under the hand by then. */
const takeNamed = whenHandsAreFree(() => {
  if (!$('#letterContactPicker').hidden) return;
  const [named, another] = namedAs(typedName(), page.contacts);
  if (another) toast(`There are several people called ${typedName()}. Choose one of them.`);
  else if (named) choose(named);
  else if (page.contactsRead === undefined) isAwaited ??= sameLetter();
});

function contactsCame(): void {
  if (!$('#letterContactPicker').hidden) renderResults();
  else if (isAwaited?.()) takeNamed();
  if (page.contactsRead !== undefined) isAwaited = undefined;
}

function renderResults(): void {
  const query = $('#letterContactPickerSearch').value;
  const rows = matchContacts(page.contacts, query).map((contact) => {
    const { id, name, organization, email } = contact;
    const detail = [organization, email].filter(Boolean).join(' · ');
    return h(
      'button',
      {
        ...{ class: 'row', type: 'button', role: 'option', 'data-key': id },
        ...{ onclick: () => choose(contact), onmousedown: (event: Event) => event.preventDefault() },
      },
      h('b', { class: 'title' }, name || email || 'Unnamed contact'),
      detail && h('span', { class: 'detail' }, detail),
      letterRecipientAddressIncomplete(contact) && h('span', { class: 'detail' }, 'Postal address incomplete'),
    );
  });
  announceFound(query, rows.length);
  fill($('#letterContactPickerResults'), rows.length > 0 ? rows : h('p', { class: 'letter-contact-picker-empty quiet' }, whyNone(query)));
}

const rowsFound = (): HTMLElement[] => [...$('#letterContactPickerResults').querySelectorAll('button')];

/** Enter and Tab behind a name lead on to the letter, which is for whoever that means. They stand first in the list. */
function goOnBehindName(event: KeyboardEvent): void {
  const isTab = event.key === 'Tab' && !event.shiftKey;
  if (!isTab && event.key !== 'Enter') return;
  const typed = typedName();
  const [first] = rowsFound();
  // Whoever is named before the address book is there is taken once it is. Where nobody is called so, the next words are the letter's, too.
  if (typed && !first && (isTab || page.contactsRead === undefined)) leaveForLetter();
  // Tab leads to those who were found.
  else if (isTab && !meantBy(typed, matchContacts(page.contacts, typed))) return;
  // Of several people of one name the list asks which is meant.
  else if (namedAs(typed, page.contacts).length > 1) first?.focus();
  else first?.click();
  event.preventDefault();
}

/** Of a large book only the beginning may be there yet. */
function whyNone(query: string): string {
  if (page.contactsRead === false) return 'The contacts could not be loaded.';
  if (!page.contactsRead) return 'Loading contacts…';
  return query.trim() ? 'No matching contacts.' : 'No contacts saved yet.';
}

export const pickerControls: readonly WiringRow[] = [
  {
    // On a small screen it opens the sheet about the letter. Whoever is still to choose somebody types their name at once.
    control: '.letter-whom',
    event: 'click',
    action: () =>
      void requestAnimationFrame(() => $('#letterAbout').matches(':popover-open') && !letterRecipient() && openLetterContactPicker()),
  },
  {
    // There the list stands above all else, which would move away under the press if that closed it.
    control: '#letterAbout',
    event: 'mousedown',
    action(event, sheet) {
      const isBelow = (event.target as Element).closest('button') && !$('#letterContactPicker').contains(event.target as Element);
      if (isBelow && sheet.matches(':popover-open')) event.preventDefault();
    },
  },
  {
    control: '#letterManualContact',
    event: 'click',
    action: () => ($('#letterContactPicker').hidden ? openLetterContactPicker() : closeLetterContactPicker()),
  },
  {
    control: '#letterContactPickerSearch',
    event: 'input',
    action: renderResults,
  },
  {
    control: '#letterContactPickerSearch',
    event: 'keydown',
    action: (event) => goOnBehindName(event as KeyboardEvent),
  },
  {
    control: '#letterContactPicker',
    event: 'keydown',
    action(event) {
      const press = event as KeyboardEvent;
      const { key } = press;
      const rows = rowsFound();
      const at = rows.indexOf(document.activeElement as HTMLElement);
      if (key === 'Escape') {
        event.stopPropagation();
        closeLetterContactPicker();
        $('#letterManualContact').focus();
      } else if (key === 'ArrowDown') rows[Math.min(at + 1, rows.length - 1)]?.focus();
      else if (key === 'ArrowUp') (rows[at - 1] ?? $('#letterContactPickerSearch')).focus();
      else {
        // Of several nobody is chosen yet, and a blank behind a word would choose the first.
        if (at >= 0 && isLetter(press)) $('#letterContactPickerSearch').focus();
        return;
      }
      event.preventDefault();
    },
  },
  {
    control: '#letterContactPicker',
    event: 'focusout',
    action(event) {
      const to = (event as FocusEvent).relatedTarget as Node | null;
      if (to && ($('#letterContactPicker').contains(to) || $('#letterManualContact').contains(to))) return;
      const isLeft = !$('#letterContactPicker').hidden && document.hasFocus();
      closeLetterContactPicker();
      if (isLeft) takeNamed();
    },
  },
];
