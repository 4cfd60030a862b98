// How what is typed in a recipient field becomes recipients: by a comma or a semicolon, by Enter, Tab or a press elsewhere, and by “Send”.
// An address counts as it stands, and a whole name for the only one who has it.
import { namedAs, onlyOne } from '#page/rules/named.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown, shownMessage } from '../message.ts';
import { addressOf, endedEntries, entriesOf, hasAddress, isAddress, listedRecipients } from '../rules/recipients.ts';
import { entryTaken } from '../rules/suggestions.ts';
import { contactsOf, isBookAwaited, loadRecipientHistory } from './history.ts';
import {
  addRecipient,
  addRecipients,
  chipsOf,
  dropByKey,
  RECIPIENT_FIELDS,
  type RecipientField,
  refuse,
  releaseChips,
  settle,
  showComposeCopies,
} from './recipients.ts';
import {
  hideSuggestions,
  leaveField,
  moveThroughSuggestions,
  namedIn,
  showRecipientSuggestions,
  suggestedAddresses,
} from './suggestions.ts';

function inWords(act: () => void): void {
  try {
    act();
  } catch (failure) {
    refuse(failure);
  }
}

/** Whose address book says who is called how. */
const profile = (): string => shownMessage()?.profile ?? '';

/** Until the address book is there, whoever is known may be somebody else of that name. */
const isAwaited = (): boolean => isBookAwaited(profile());

/** Takes a single address in place of what is typed. False for anything else. */
function takeAddress(id: RecipientField, text: string): boolean {
  const address = addressOf(onlyOne(entriesOf(text)) ?? '');
  if (!isAddress(address)) return false;
  addRecipient(id, address);
  $(`#${id}`).value = '';
  hideSuggestions(id);
  return true;
}

/** Takes those whose whole names are among the entries, and gives the others. */
function takeNamedAmong(id: RecipientField, entries: readonly string[]): readonly string[] {
  if (isAwaited()) return entries;
  const others: string[] = [];
  for (const entry of entries) {
    const address = onlyOne(namedIn(entry, profile()));
    if (address) addRecipient(id, address);
    else others.push(entry);
  }
  return others;
}

/** Whoever has typed a whole name means it, also where they go on by a press. */
function takeNamed(id: RecipientField): void {
  const field = $(`#${id}`);
  const entries = entriesOf(field.value);
  const others = takeNamedAmong(id, entries);
  if (others.length === entries.length) return;
  field.value = others.map((entry) => `${entry}; `).join('');
  hideSuggestions(id);
}

/** Whoever is suggested for the name of several people, or of somebody without an address, may be somebody else. */
function refuseUnclear(id: RecipientField): void {
  for (const entry of entriesOf($(`#${id}`).value)) {
    const named = namedIn(entry, profile());
    if (named.length > 1) throw new Error(`There are several people called ${entry}. Choose one of them.`);
    if (named.length === 0 && namedAs(entry, contactsOf(profile())).length > 0) throw new Error(`There is no email address for ${entry}.`);
  }
}

/** The next name doesn't stick to one that stays typed. */
function partFromNext(id: RecipientField): void {
  const field = $(`#${id}`);
  field.value = field.value.replace(/([^;,\s])[;,\s]*$/, '$1; ');
}

/** What was typed and ended before the address book was there. */
const ended = new Map<RecipientField, string>();

/** Whoever goes on means an address, whoever has that very name, or else whom the field suggests first. */
function endTyped(id: RecipientField): void {
  const field = $(`#${id}`);
  if (takeAddress(id, field.value)) return;
  if (isAwaited()) {
    partFromNext(id);
    ended.set(id, field.value);
    return;
  }
  takeNamed(id);
  refuseUnclear(id);
  takeAddress(id, suggestedAddresses(id)[0] ?? field.value);
}

/** Learns whom a mailbox knows, and takes whoever was named before that. */
export async function learnRecipients(message: ComposeMessage): Promise<void> {
  ended.clear();
  if (!(await loadRecipientHistory(message.profile)) || !isShown(message)) return;
  for (const id of RECIPIENT_FIELDS) {
    const field = $(`#${id}`);
    const isInUse = field === document.activeElement;
    if (field.value && ended.get(id) === field.value) {
      suggest(id);
      inWords(() => endTyped(id));
      if (!isInUse) hideSuggestions(id);
    } else if (!isInUse) inWords(() => takeNamed(id));
    // What is offered already stays under the hand until the next letter: Enter would take somebody else.
    else if (suggestedAddresses(id).length === 0) suggest(id);
  }
}

export const leaveRecipients = (id: RecipientField): void => leaveField(id, () => inWords(() => takeNamed(id)));

/** Makes recipients of all that is typed. Fails, with the field in sight, when something is no address. */
export function confirmComposeRecipients(id: RecipientField, required = false): void {
  const field = $(`#${id}`);
  try {
    takeNamed(id);
    refuseUnclear(id);
    addRecipients(id, field.value, required);
    field.value = '';
  } catch (failure) {
    if (id !== 'composeTo') showComposeCopies(true);
    field.setAttribute('aria-invalid', 'true');
    field.scrollIntoView({ block: 'center' });
    field.focus();
    refuse(failure);
    throw failure;
  }
}

export function onComposeRecipientKeydown(event: KeyboardEvent): void {
  const { key, shiftKey, isComposing } = event;
  const field = event.target as HTMLInputElement;
  const id = field.id as RecipientField;
  if (isComposing || moveThroughSuggestions(id, event)) return;
  dropByKey(id, event);
  const suggested = suggestedAddresses(id);
  // Or may be, once the address book is there.
  const isSuggested = suggested.length > 0 || isAwaited();
  if (key === 'Enter') {
    event.preventDefault();
    inWords(() => {
      if (isSuggested && !entriesOf(field.value).every(hasAddress)) endTyped(id);
      else if (!takeAddress(id, entryTaken(field.value, suggested))) confirmComposeRecipients(id);
    });
    partFromNext(id);
    // Whoever is still to be chosen is offered again.
    suggest(id);
  } else if (key === 'Tab' && !shiftKey && isSuggested) inWords(() => endTyped(id));
  else if (key === 'Escape' && suggested.length > 0) {
    // It closes what is in front: the suggestions, not the composer.
    event.preventDefault();
    hideSuggestions(id);
  }
}

export function onComposeRecipientInput(id: RecipientField, { isComposing, data }: Partial<InputEvent> = {}): void {
  releaseChips(id);
  settle(id);
  if (!isComposing) takeEnded(id, /[;,]\s*$/.test(data ?? ''));
  suggest(id);
}

/** The field would join the lines of a list, such as those of a spreadsheet. */
export function onComposeRecipientPaste(event: ClipboardEvent): void {
  const text = event.clipboardData?.getData('text/plain').trim() ?? '';
  if (!/[\t\r\n]/.test(text)) return;
  event.preventDefault();
  document.execCommand('insertText', false, `${listedRecipients(text)}; `);
}

/**
 * Takes the addresses and whole names that a comma or a semicolon has ended. It stays behind any other, so that the next name doesn't stick
 * to that one: it may mean several people, or the address book is on its way.
 */
function takeEnded(id: RecipientField, isTyped: boolean): void {
  const field = $(`#${id}`);
  const found = endedEntries(field.value);
  if (!found?.ended.trim()) return;
  // A word that was ended too early becomes an address after all.
  if (/^[@.]/.test(found.rest)) {
    field.value = found.ended + found.rest;
    return;
  }
  inWords(() => {
    const entries = entriesOf(found.ended);
    const others = takeNamedAmong(id, entries);
    if (others.every(hasAddress)) {
      addRecipients(id, others.join(';'));
      field.value = found.rest;
      return;
    }
    if (others.length < entries.length) field.value = [...others, found.rest].join('; ');
    if (!isTyped || found.rest || isAwaited()) return;
    refuseUnclear(id);
    throw new Error('Enter a complete email address.');
  });
}

export function suggest(id: RecipientField): void {
  const message = shownMessage();
  if (!message) return;
  showRecipientSuggestions(id, message.profile, chipsOf(id), (address) =>
    inWords(() => {
      if (takeAddress(id, address)) $(`#${id}`).focus();
    }),
  );
}
