// Members who sign in without a mailbox mostly stand among no contacts. The platform's administrators find them below these, for a new password.

import { api } from '#page/asking/api.ts';
import { avatar } from '#page/people/avatar.ts';
import { searchable } from '#page/rules/searchable.ts';
import { h } from '#ui/h.ts';
import { openSomebody } from '../editor.ts';
import type { PasswordAccountRow } from '../rules/provisioning.ts';
import { state } from '../state.ts';

let people: PasswordAccountRow[] = [];

export async function loadPeopleWithoutMailbox(): Promise<void> {
  if (!state.identity?.isAdmin) return;
  const answer = await api<{ accounts: PasswordAccountRow[] }>('/admin/api/passwords').catch(() => undefined);
  if (!answer) return;
  // Whoever has a card gets the password there.
  const carded = new Set(state.contacts.flatMap(({ emails }) => emails.map(({ value }) => value.toLowerCase())));
  people = answer.accounts.filter(({ hasMailbox, email }) => hasMailbox === false && !carded.has(email.toLowerCase()));
}

/** Those whom a search lets through, under a heading; nothing without any. */
export function peopleWithoutMailbox(search: string): HTMLElement[] {
  const wanted = searchable(search.trim());
  const found = people.filter(({ name = '', email }) => searchable(`${name}\n${email}`).includes(wanted));
  if (found.length === 0) return [];
  const row = ({ name = '', email }: PasswordAccountRow): HTMLElement =>
    h(
      'div',
      { class: 'contact-row' },
      avatar({ name, address: email }),
      h(
        'button',
        { class: 'contact-row-open', type: 'button', onclick: () => openSomebody(name, email) },
        h('span', { class: 'title' }, name),
        h('span', { class: 'detail' }, email),
      ),
    );
  const title = 'Sign in without a mailbox';
  return [h('section', { class: 'contact-without-mailbox', 'aria-label': title }, h('h4', {}, title), ...found.map(row))];
}
