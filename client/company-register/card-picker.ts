// A search among the member's cards whose choice fills the fields beside it.
import { meantBy, namedAs, onlyOne } from '#page/rules/named.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { findCards, type IncubatorCard, OWN_CARD } from './rules/cards.ts';

export function cardPicker(cards: readonly IncubatorCard[], label: string, choose: (card: IncubatorCard) => void): HTMLElement {
  const search = h('input', { type: 'search', placeholder: 'Search your Vadozud Evereravo', 'aria-label': label, autocomplete: 'off' });
  // Firefox would stop at a long list on the way to its cards.
  const list = h('div', { class: 'xr-card-list', role: 'group', 'aria-label': label, tabindex: -1 });
  const keepReachable = arrowRows(list, '.xr-card');
  const draw = (): void => {
    const found = findCards(cards, search.value);
    list.replaceChildren(
      ...(found.length > 0 ? found.map((card) => cardButton(card, () => choose(card))) : [h('p', { class: 'quiet' }, 'No card found.')]),
    );
    keepReachable();
  };
  let isTyped = false;
  search.addEventListener('input', () => {
    isTyped = true;
    draw();
  });
  search.addEventListener('keydown', (event) => {
    const { key, shiftKey } = event;
    const first = list.querySelector<HTMLElement>('.xr-card');
    if (!first) return;
    // Whoever types a name and goes on has chosen. The browser goes on from the list.
    const meant = isTyped && key === 'Tab' && !shiftKey && meantBy(search.value, findCards(cards, search.value));
    if (meant) choose(meant);
    else if (isTyped && key === 'Enter' && search.value.trim()) {
      // Of several of one name the list asks which is meant.
      if (namedAs(search.value, cards).length < 2) first.click();
    } else if (key !== 'ArrowDown') return;
    if (key !== 'Tab') event.preventDefault();
    isTyped = false;
    first.focus();
  });
  // A whole name counts also where its writer goes on by a press.
  search.addEventListener('change', () => {
    const named = onlyOne(namedAs(search.value, cards));
    if (!isTyped || !named) return;
    // What is corrected in the fields afterwards stays.
    isTyped = false;
    choose(named);
  });
  draw();
  return h('div', { class: 'xr-card-picker' }, h('div', { class: 'search' }, icon('i-search'), search), list);
}

const cardButton = ({ id, name, organization, email, address }: IncubatorCard, press: () => void): HTMLElement =>
  h(
    'button',
    { class: 'xr-card', type: 'button', tabindex: -1, onclick: press },
    h('strong', {}, id === OWN_CARD ? `${name} · you` : name),
    h('small', {}, [organization, email, address].filter(Boolean).join(' · ') || '—'),
  );
