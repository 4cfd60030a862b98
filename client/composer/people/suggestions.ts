// People whom a recipient field suggests while somebody types.
import { avatar } from '#page/people/avatar.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';
import { matchedPart, namedAmong, queryOf, type Suggestion, suggestionLines, suggestionsFor } from '../rules/suggestions.ts';
import { contactsOf, readRecipientHistory, recipientHistoryKey } from './history.ts';
import type { RecipientField } from './recipients.ts';

const listOf = (id: RecipientField): HTMLElement => $(`#${id}Suggestions`);

export const suggestedAddresses = (id: RecipientField): string[] => {
  const list = listOf(id);
  return list.hidden ? [] : [...list.children].map((option) => (option as HTMLElement).dataset.address!);
};

const steps: Record<RecipientField, (isOpen: boolean) => void> = {
  composeTo: stepWhileOpen(() => hideSuggestions('composeTo')),
  composeCc: stepWhileOpen(() => hideSuggestions('composeCc')),
  composeBcc: stepWhileOpen(() => hideSuggestions('composeBcc')),
};

function setOpen(id: RecipientField, open: boolean): void {
  steps[id](open);
  listOf(id).hidden = !open;
  $(`#${id}`).ariaExpanded = String(open);
}
export const hideSuggestions = (id: RecipientField): void => setOpen(id, false);

/** A field that has been left hides its suggestions a moment later, so that a press on one still counts. */
const LEAVING_MS = 120;
export const leaveField = (id: RecipientField, left: () => void): void =>
  void setTimeout(() => {
    const { activeElement } = document;
    if (activeElement === $(`#${id}`) || listOf(id).contains(activeElement)) return;
    hideSuggestions(id);
    left();
  }, LEAVING_MS);

/** The arrows lead from the field through its suggestions and back. False when there is none that way. */
export function moveThroughSuggestions(id: RecipientField, event: KeyboardEvent): boolean {
  const { key } = event;
  const list = listOf(id);
  if (list.hidden || (key !== 'ArrowDown' && key !== 'ArrowUp')) return false;
  const stops = [$(`#${id}`), ...(list.children as HTMLCollectionOf<HTMLElement>)];
  const next = stops[stops.indexOf(document.activeElement as HTMLElement) + (key === 'ArrowDown' ? 1 : -1)];
  if (!next) return false;
  event.preventDefault();
  next.focus();
  return true;
}

/** The address book first: it has the name that somebody has now, their earlier mail may have another. */
function* knownPeople(profile: string): Iterable<Partial<Suggestion>> {
  for (const { id, email, secondaryEmail, name, nickname } of contactsOf(profile)) {
    // A card without a name is called so.
    const known = { name: name === 'Contact' ? '' : name, nickname, card: id };
    yield { address: email, ...known };
    yield { address: secondaryEmail, ...known };
  }
  yield* readRecipientHistory(recipientHistoryKey(profile));
}

const foundFor = (typed: string, profile: string, chosen: readonly string[]) =>
  suggestionsFor(queryOf(typed), knownPeople(profile), chosen);

/** Those whose whole name was typed, also where they are chosen already: the next best is somebody else. */
export const namedIn = (typed: string, profile: string): string[] => namedAmong(foundFor(typed, profile, []), queryOf(typed));

export function showRecipientSuggestions(
  id: RecipientField,
  profile: string,
  chosen: readonly string[],
  choose: (address: string) => void,
): void {
  const list = listOf(id);
  const query = queryOf($(`#${id}`).value);
  const found = foundFor($(`#${id}`).value, profile, chosen);
  drawList(list, found, {
    key: ({ address }) => address,
    mark: (suggestion) => JSON.stringify([suggestion, query]),
    draw: (suggestion) => option(suggestion, query, choose),
  });
  setOpen(id, found.length > 0);
}

function option(suggestion: Suggestion, query: string, choose: (address: string) => void): HTMLElement {
  const [first, second] = suggestionLines(suggestion);
  const { address, name, nickname } = suggestion;
  return h(
    'button',
    {
      type: 'button',
      role: 'option',
      tabindex: -1,
      dataset: { address },
      onmousedown: (event: MouseEvent) => event.preventDefault(),
      onclick: () => choose(address),
      // Whoever was reached by the arrows is chosen by going on, too.
      onkeydown: ({ key, shiftKey }: KeyboardEvent) => key === 'Tab' && !shiftKey && choose(address),
    },
    avatar({ name: name || nickname, address }),
    h('strong', {}, ...typedInBold(first, query)),
    second && h('small', {}, ...typedInBold(second, query)),
  );
}

function typedInBold(text: string, query: string): (string | HTMLElement)[] {
  const [before, matched, after] = matchedPart(text, query);
  return [before, matched && h('b', {}, matched), after].filter((part) => part !== '');
}
