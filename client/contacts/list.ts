// The list of contacts beside the editor. It draws sixty rows at a time, and again only those that changed.
import { announceFound } from '#page/drawing/announce.ts';
import { listState } from '#page/drawing/list-state.ts';
import { avatar } from '#page/people/avatar.ts';
import { namedFirst } from '#page/rules/named.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { followContacts, loadContacts } from './address-book.ts';
import { lacksAddress } from './contact-form.ts';
import { contactCopySelectedIds, forgetGoneTicks, updateContactCopySelectedButton } from './copies.ts';
import { $ } from './dom.ts';
import { contactAsSeen, openContactEditor } from './editor.ts';
import { contactFaceKey, faceOf, followFaces } from './faces.ts';
import { contactSelectedId, followCard } from './open-card.ts';
import { openLetter } from './open-letter.ts';
import { loadPeopleWithoutMailbox, peopleWithoutMailbox } from './provisioning/without-mailbox.ts';
import type { StoredContact } from './rules/contact.ts';
import { CONTACT_STATUS_LABELS, contactFinder, contactLine, statusOf } from './rules/contact-list.ts';
import { state } from './state.ts';

const contactPageSize = 60;

const rows = h('div', { class: 'contact-rows', onclick: pressed });
const more = h('button', { class: 'button letter-asset-more', type: 'button', onclick: () => renderContacts(true) });
const keepReachable = arrowRows(rows, '.contact-row');

let search = '';
let drawn = 0;
let finder: { of: readonly StoredContact[]; find(search: string): readonly StoredContact[] } | undefined;

/** What stands there until the first answer. */
const waiting = Array.from({ length: 9 }, () =>
  h(
    'div',
    { class: 'row', 'aria-hidden': 'true' },
    h('span', { class: 'skeleton round' }),
    h('span', { class: 'skeleton' }),
    h('span'),
    h('span', { class: 'skeleton detail' }),
  ),
);

export const awaitContacts = (): void => $('#contactList').replaceChildren(...waiting);

/** Without any list it must not look as if the address book were empty. */
function showNoList(): void {
  const again = (): void => {
    awaitContacts();
    void loadContacts();
  };
  const why = listState('No contacts to show', 'They could not be loaded.', 'i-contact');
  why.append(h('button', { class: 'button', type: 'button', onclick: again }, 'Try again'));
  $('#contactList').replaceChildren(why);
}

/** The contacts that the search lets through. */
function activeContacts(): readonly StoredContact[] {
  if (finder?.of !== state.contacts) finder = { of: state.contacts, find: contactFinder(state.contacts) };
  return finder!.find(search);
}

/** Of a large book only the beginning may be there yet. */
function whyNone(): HTMLElement {
  const again = (): void => {
    void loadContacts();
    draw();
  };
  if (state.contactsRead === false) return listState('Nobody found', 'Your address book could not be loaded whole.', 'i-contact', again);
  return h('p', { class: 'quiet' }, state.contactsRead ? 'No contacts match this search.' : 'Loading contacts…');
}

/** Draws the list from its start, or the next rows below those that are there. */
function renderContacts(append = false): void {
  const found = activeContacts();
  drawn = Math.min(found.length, (append ? drawn : 0) + contactPageSize);
  draw(found);
}

function draw(found = activeContacts()): void {
  drawList(rows, found.slice(0, drawn), { key: ({ id }) => id, mark: markOf, draw: contactRow });
  const left = found.length - drawn;
  more.textContent = `Load ${Math.min(contactPageSize, left)} more contacts`;
  const below = left > 0 ? [more] : found.length === 0 && state.contacts.length > 0 ? [whyNone()] : [];
  const list = $('#contactList');
  // Moved, the rows would lose the focus.
  if (list.firstElementChild !== rows) list.replaceChildren(rows);
  while (rows.nextSibling) rows.nextSibling.remove();
  list.append(...below, ...(left > 0 ? [] : peopleWithoutMailbox(search)));
  keepReachable();
}

function markOf(contact: StoredContact): string {
  const { title, detail } = contactLine(contact);
  const { id } = contact;
  return [title, detail, statusOf(contact), faceOf(contactFaceKey(contact)), id === contactSelectedId()].join('\n');
}

function contactRow(contact: StoredContact): HTMLElement {
  const { id, name } = contact;
  const { title, detail } = contactLine(contact);
  const status = statusOf(contact);
  const face = faceOf(contactFaceKey(contact));
  const open = id === contactSelectedId();
  const words = CONTACT_STATUS_LABELS[status];
  const tick = h('input', { type: 'checkbox', tabindex: -1, 'aria-label': `Select ${name || 'this contact'} to copy` });
  tick.checked = contactCopySelectedIds.has(id);
  // One of a group, so that opening a row marks its dot alone. It is there to be read.
  const dot = h('input', {
    type: 'radio',
    name: 'contactStatus',
    class: 'contact-status-dot',
    disabled: true,
    title: words,
    'aria-label': `${name || 'Contact'}: ${words}`,
    dataset: { status },
  });
  dot.checked = open;
  return h(
    'div',
    { class: open ? 'contact-row selected' : 'contact-row', dataset: { contactId: id } },
    h('label', { class: 'contact-row-copy-select' }, tick, avatar({ name, face }), icon('i-check')),
    dot,
    h(
      'button',
      { class: 'contact-row-open', type: 'button', tabindex: -1, 'aria-current': open && 'true' },
      h('span', { class: 'title' }, title),
      detail && h('span', { class: 'detail' }, detail),
    ),
    h(
      'button',
      {
        class: 'icon-button contact-row-edit',
        type: 'button',
        tabindex: -1,
        title: 'Edit this contact',
        'aria-label': `Edit ${name || 'this contact'}`,
      },
      icon('i-pencil'),
    ),
  );
}

function pressed({ target }: MouseEvent): void {
  const part = target as HTMLElement;
  const id = part.closest<HTMLElement>('.contact-row')?.dataset.contactId;
  const contact = state.contacts.find((one) => one.id === id);
  if (!contact) return;
  if (part.closest('.contact-row-copy-select')) {
    if (!(part instanceof HTMLInputElement)) return;
    if (part.checked) contactCopySelectedIds.add(contact.id);
    else contactCopySelectedIds.delete(contact.id);
    updateContactCopySelectedButton();
  } else if (part.closest('.contact-row-edit')) openContactEditor(contact);
  else open(contact);
}

/** While a letter is written a contact is whom it goes to; one without a whole address is completed first. */
function open(contact: StoredContact): void {
  const takeRecipient = openLetter();
  if (!takeRecipient) {
    openContactEditor(contact);
    return;
  }
  const seen = contactAsSeen(contact);
  if (lacksAddress(seen)) openContactEditor(contact, { forLetter: true });
  else takeRecipient(seen);
}

/** Called once. */
export function bindContactList(): void {
  $('#contactSearch').addEventListener('input', ({ target }) => {
    search = (target as HTMLInputElement).value;
    renderContacts();
    announceFound(search, activeContacts().length);
  });
  $('#contactSearch').addEventListener('keydown', (event) => {
    // On a touch screen it puts the keyboard away.
    if (event.key !== 'Enter' || !matchMedia('(pointer: fine)').matches) return;
    // It would save the card that it opens.
    event.preventDefault();
    const [first] = search.trim() ? namedFirst(search, activeContacts()) : [];
    if (first) open(first);
  });
  followContacts(({ failed }) => {
    if (!failed) {
      void loadPeopleWithoutMailbox().then(() => rows.isConnected && draw());
      forgetGoneTicks();
      // Who reads further down keeps their place, whoever saves. Another mailbox begins anew.
      if (rows.isConnected) {
        drawn = Math.max(drawn, contactPageSize);
        draw();
      } else renderContacts();
    } else if (state.contacts.length === 0) showNoList();
    else draw();
  });
  awaitContacts();
  for (const follow of [followCard, followFaces]) follow(() => rows.isConnected && draw());
}
