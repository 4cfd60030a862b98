// A row that names an owner: somebody of the address book, or the company on their card, with the shares they hold.

import { avatarTone, initials } from '#page/rules/initials.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { showEuropean } from './number-field.ts';
import {
  type ChosenOwner,
  findChoices,
  type IncubatorCard,
  type OwnerChoice,
  ownerChoices,
  ownerMeant,
  ownersNamed,
} from './rules/cards.ts';
import { grouped } from './rules/numbers.ts';

/** The cards that a search finds, in a list below it into which the arrows lead. */
function cardsBelow(search: HTMLInputElement, find: () => readonly OwnerChoice[], choose: (choice: OwnerChoice) => void) {
  const list = h('div', {
    class: 'xr-found glass',
    role: 'group',
    'aria-label': 'Cards found',
    // Firefox would stop at a long list on the way to the shares.
    tabindex: -1,
    hidden: true,
    onpointerdown: (event: PointerEvent) => event.preventDefault(),
  });
  const cardButton = (choice: OwnerChoice): HTMLElement =>
    h(
      'button',
      { class: 'xr-card', type: 'button', tabindex: -1, onclick: () => choose(choice) },
      h('strong', {}, choice.name),
      h('small', {}, choice.more.join(' · ') || '—'),
    );
  const open = (): void => {
    const found = find();
    list.replaceChildren(...(found.length > 0 ? found.map(cardButton) : [h('p', { class: 'quiet' }, 'No card found.')]));
    list.scrollTop = 0;
    const wasClosed = list.hidden;
    list.hidden = false;
    // Of a row at the foot of the screen it would open below.
    if (wasClosed) list.scrollIntoView({ block: 'nearest' });
    search.ariaExpanded = 'true';
  };
  const close = (): void => {
    list.hidden = true;
    search.ariaExpanded = 'false';
  };
  const move = (event: KeyboardEvent): void => {
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    event.preventDefault();
    if (list.hidden) open();
    const stops = [search, ...list.querySelectorAll('button')];
    stops[stops.indexOf(document.activeElement as HTMLInputElement) + (event.key === 'ArrowDown' ? 1 : -1)]?.focus();
  };
  for (const part of [search, list]) part.addEventListener('keydown', move);
  return { list, open, close };
}

const hidden = (name: string, value: string): HTMLInputElement => h('input', { type: 'hidden', name, value });

export function contactRow(
  cards: () => readonly IncubatorCard[],
  holder: (Partial<ChosenOwner> & { shares?: string }) | undefined,
  remove: (row: Element) => void,
): HTMLElement {
  const choices = (): OwnerChoice[] => ownerChoices(cards());
  const contact = hidden('holderContact', holder?.contactId ?? '');
  const company = hidden('holderCompany', holder?.company ? '1' : '');
  const kept = hidden('holderKept', holder?.kept ?? '');
  const face = h('span', { class: 'avatar', 'aria-hidden': 'true' });
  const search = h('input', {
    class: 'who',
    placeholder: 'Search your Vadozud Evereravo: name, company, email, address',
    'aria-label': 'Owner',
    autocomplete: 'off',
    role: 'combobox',
    'aria-expanded': 'false',
    // Whoever was registered a moment ago is not among the cards yet.
    value: holder?.name ?? '',
  });
  const details = h('small');
  const shares = h('input', {
    class: 'input number',
    name: 'holderShares',
    placeholder: 'Shares',
    'aria-label': 'Shares',
    inputmode: 'numeric',
    autocomplete: 'off',
    maxlength: 40,
    value: holder?.shares && grouped(holder.shares),
  });
  showEuropean(shares);

  const show = (): void => {
    const choice = choices().find(({ id, company: isCompany }) => id === contact.value && isCompany === (company.value === '1'));
    if (choice && !kept.value) search.value = choice.name;
    else if (choice && holder?.kept === kept.value && holder.name) search.value = holder.name;
    details.textContent = choice ? choice.more.join(' · ') || 'No address in the Vadozud Evereravo' : '';
    face.replaceChildren(search.value ? initials(search.value) : icon('i-user-round'));
    face.dataset.tone = avatarTone(search.value);
  };
  const choose = (choice: OwnerChoice): void => {
    contact.value = choice.id;
    company.value = choice.company ? '1' : '';
    kept.value = '';
    show();
    close();
    row.dispatchEvent(new Event('change', { bubbles: true }));
    shares.focus();
    // Another number takes the place of the one of whoever stood here before.
    shares.select();
  };
  // Whoever has chosen somebody looks through them all.
  const find = (): OwnerChoice[] => findChoices(choices(), contact.value ? '' : search.value);
  const { list, open, close } = cardsBelow(search, find, choose);
  // Whoever is asked there which one is meant may go on to the shares: the Enter behind these would take the first.
  list.addEventListener('keydown', ({ key }) => {
    if (!/^\d$/.test(key)) return;
    shares.focus();
    shares.select();
  });
  const row = h(
    'div',
    { class: 'xr-holder xr-contact' },
    face,
    h('div', { class: 'xr-who' }, search, details, list),
    contact,
    company,
    kept,
    shares,
    h(
      'button',
      { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove shareholder', onclick: () => remove(row) },
      icon('i-x'),
    ),
  );

  let isTyped = false;
  search.addEventListener('focus', open);
  search.addEventListener('input', ({ isTrusted }) => {
    // What the drafts put back is no choice of another owner.
    if (!isTrusted) return;
    isTyped = true;
    for (const field of [contact, company, kept]) field.value = '';
    details.textContent = '';
    open();
  });
  // Whoever types a name and goes on to the shares has named the owner.
  shares.addEventListener('focus', () => {
    const named = isTyped && !contact.value && ownerMeant(choices(), search.value);
    if (named) choose(named);
  });
  row.addEventListener('change', ({ isTrusted }) => {
    if (!isTrusted && list.hidden) show();
  });
  row.addEventListener('focusout', ({ relatedTarget }) => {
    if (row.contains(relatedTarget as Node | null)) return;
    close();
    if (contact.value) show();
  });
  row.addEventListener('keydown', (event) => {
    if (list.hidden) return;
    if (event.key === 'Escape') {
      search.focus();
      close();
    } else if (event.key === 'Enter' && event.target === search && search.value.trim() && !contact.value) {
      const first = list.querySelector('button');
      // Of several of one name the list asks which is meant.
      if (ownersNamed(choices(), search.value).length > 1) first?.focus();
      else first?.click();
    } else return;
    event.preventDefault();
  });
  show();
  return row;
}
