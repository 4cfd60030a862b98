// What was typed about a mailbox and is not saved: it stays for this tab, as on the card around it. Passwords are kept nowhere.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { $ } from '../dom.ts';
import { managers, setContactEditorManagers } from '../managers.ts';
import { type OpenCard, openCard } from '../open-card.ts';
import { mailbox } from './open-mailbox.ts';

/** These are sent by buttons of their own. */
const OTHER_WORK = '#contactEditorResetPasswordField, #contactEditorLinkAddressField';
const FIELDS = 'input:not([type="password"], [type="search"]), select';

type Value = string | boolean | string[];
interface Typed {
  /** Those that were written in: another administrator may change the others meanwhile. */
  fields: Record<string, Value>;
  managers: ReturnType<typeof managers>;
  /** Who managed the mailbox when somebody changed that. */
  managedBy: readonly string[];
}

/** What the fields held before somebody wrote there. */
let filled: Record<string, Value> = {};
let touched = false;
const lowerCase = (text: string): string => text.toLowerCase();
export const isChanged = (): boolean =>
  touched ||
  !isSame(
    managers().map(({ address }) => lowerCase(address)),
    mailbox.managers.map(lowerCase),
  );

const fields = (): (HTMLInputElement | HTMLSelectElement)[] =>
  [...$('#contactProvision').querySelectorAll<HTMLInputElement | HTMLSelectElement>(FIELDS)].filter((field) => !field.closest(OTHER_WORK));

function heldBy(field: HTMLInputElement | HTMLSelectElement): Value {
  if (field instanceof HTMLSelectElement && field.multiple) return [...field.selectedOptions].map(({ value }) => value);
  return field.type === 'checkbox' ? (field as HTMLInputElement).checked : field.value;
}

function putInto(field: HTMLInputElement | HTMLSelectElement, value: Value): void {
  if (Array.isArray(value)) for (const option of (field as HTMLSelectElement).options) option.selected = value.includes(option.value);
  else if (typeof value === 'boolean') (field as HTMLInputElement).checked = value;
  else field.value = value;
}

const fieldValues = (): Record<string, Value> => Object.fromEntries(fields().map((field) => [field.id, heldBy(field)]));

const placeOf = ({ place }: OpenCard): string => ownKey('zunt-mailbox-typed:') + place;
/** Where it lies once the page might have ended. */
let keptAt: string | undefined;

function written(): string {
  const changed = Object.entries(fieldValues()).filter(([id, value]) => !isSame(value, filled[id]));
  const typed: Typed = { fields: Object.fromEntries(changed), managers: managers(), managedBy: mailbox.managers };
  return JSON.stringify(typed);
}

function keep(): void {
  const card = openCard();
  if (!card || !isChanged()) {
    forget();
    return;
  }
  keptAt = placeOf(card);
  rememberForTab(keptAt, written());
}

/** Called at the press of Save. Gives what keeps it for the card, should the save fail once another one is open. */
export function keptForLater(): () => void {
  const [place, text] = [placeOf(openCard()!), isChanged() ? written() : undefined];
  return () => rememberForTab(place, text);
}

function forget(): void {
  if (keptAt) rememberForTab(keptAt, undefined);
  keptAt = undefined;
}

/** It was saved, or let go. */
export function settle(): void {
  forget();
  touched = false;
  filled = fieldValues();
}

/** A button beside the card's own Save has saved this one. */
export function noteSaved({ id }: HTMLInputElement, value: string): void {
  filled[id] = value;
  touched = !isSame(fieldValues(), filled);
}

/** What an earlier page of this tab kept of this card stands there again, in a form that was just filled. */
export function takeUpTyped(card: OpenCard): void {
  if (!touched) filled = fieldValues();
  const kept = recallForTab(placeOf(card));
  if (!kept) return;
  keptAt = placeOf(card);
  if (touched) return;
  const typed: Typed = JSON.parse(kept);
  for (const field of fields()) {
    const value = typed.fields[field.id];
    if (value !== undefined && !field.disabled) putInto(field, value);
  }
  const has = (all: Typed['managers'], address: string): boolean => all.some((one) => lowerCase(one.address) === lowerCase(address));
  const isNew = ({ address }: Typed['managers'][number]): boolean => !typed.managedBy.map(lowerCase).includes(lowerCase(address));
  const now = managers();
  setContactEditorManagers([
    ...now.filter((one) => isNew(one) || has(typed.managers, one.address)),
    ...typed.managers.filter((one) => isNew(one) && !has(now, one.address)),
  ]);
  touched = true;
}

/** Called once. */
export function followTyping(): void {
  $('#contactProvision').addEventListener('input', ({ target }) => {
    touched ||= !(target as Element).closest(OTHER_WORK);
  });
  const hasPassword = (): boolean => [$('#contactEditorPassword'), $('#contactEditorPasswordRepeat')].some(({ value }) => value);
  unfinished({
    keep,
    isAtRisk: () => isChanged() && (hasPassword() || !keptAt || recallForTab(keptAt) === null),
    endsWithTab: isChanged,
  });
}
