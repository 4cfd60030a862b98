// The three fields that say who a message goes to: confirmed addresses as chips, what is typed beside them.
import { namedAs } from '#page/rules/named.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown, noteEdit, shownMessage } from '../message.ts';
import { composeNotice, takeNoticeBack } from '../notice.ts';
import {
  addressesIn,
  addressOf,
  confirmedRecipients,
  copyCount,
  endedEntries,
  entriesOf,
  isAddress,
  MOST_RECIPIENTS,
  type Recipients,
  readRecipients,
  TOO_MANY_RECIPIENTS,
  withRecipient,
} from '../rules/recipients.ts';
import { entryTaken } from '../rules/suggestions.ts';
import { contactsOf, isBookAwaited, loadRecipientHistory } from './history.ts';
import {
  hideSuggestions,
  leaveField,
  moveThroughSuggestions,
  namedIn,
  showRecipientSuggestions,
  suggestedAddresses,
} from './suggestions.ts';

export const RECIPIENT_FIELDS = ['composeTo', 'composeCc', 'composeBcc'] as const;
export type RecipientField = (typeof RECIPIENT_FIELDS)[number];
const COPIES = ['composeCc', 'composeBcc'] as const;

const chips: Record<RecipientField, readonly string[]> = { composeTo: [], composeCc: [], composeBcc: [] };

/** The chips as one text; with what is typed beside them when that is asked for. */
export const recipientFieldValue = (id: RecipientField, includePending = false): string =>
  [...chips[id], ...(includePending ? [$(`#${id}`).value.trim()] : [])].filter(Boolean).join('; ');

/** Whom the message is for. Somebody typed whole counts before being a chip, or a draft would lose them. */
export const writtenRecipients = (id: RecipientField): string => addressesIn(recipientFieldValue(id, true)).join('; ');

function setChips(id: RecipientField, addresses: readonly string[]): void {
  chips[id] = addresses;
  renderRecipientChips(id);
  settle(id);
}

/** What the composer said last about a recipient. */
let said = '';
/** It goes with its cause. */
function settle(id: RecipientField): void {
  $(`#${id}`).removeAttribute('aria-invalid');
  takeNoticeBack(said);
  said = '';
}

/** A recipient was put in or taken out: the draft follows. */
function changeChips(id: RecipientField, addresses: readonly string[]): void {
  setChips(id, addresses);
  noteEdit();
}

function renderRecipientChips(id: RecipientField): void {
  drawList($(`#${id}Chips`), chips[id], {
    key: (address) => address,
    mark: () => '',
    draw: (address) =>
      h(
        'button',
        {
          class: 'chip recipient-chip',
          type: 'button',
          title: 'Select recipient; press Delete to remove',
          'aria-pressed': 'false',
          onclick: (event: MouseEvent) => pressChip(id, event.currentTarget as HTMLElement),
          onkeydown(event: KeyboardEvent) {
            if (event.key !== 'Delete' && event.key !== 'Backspace') return;
            event.preventDefault();
            dropChip(id, address);
            $(`#${id}`).focus();
          },
        },
        address,
      ),
  });
}

const dropChip = (id: RecipientField, address: string | null): void =>
  changeChips(
    id,
    chips[id].filter((one) => one !== address),
  );

/** In the field a phone shows its keyboard, whose Backspace takes the pressed one out. */
function pressChip(id: RecipientField, chip: HTMLElement): void {
  const pressed = chip.getAttribute('aria-pressed') === 'true';
  releaseChips(id);
  chip.setAttribute('aria-pressed', String(!pressed));
  const field = $(`#${id}`);
  field.focus();
  // Whoever goes back to what they have typed means its letters.
  field.addEventListener('click', () => field.value && releaseChips(id), { once: true });
}

function releaseChips(id: RecipientField): void {
  for (const chip of $(`#${id}Chips`).children) chip.setAttribute('aria-pressed', 'false');
}

/** Fills a field from a text. What finds no place among the recipients stays typed beside them. */
export function setComposeRecipients(id: RecipientField, value = ''): void {
  const { chips: first, others, typed } = readRecipients(value);
  $(`#${id}`).value = [...others, typed].filter(Boolean).join('; ');
  setChips(id, first);
  if (id !== 'composeTo' && countCopies() > 0) showComposeCopies(true);
}

/** Fills a field with people whom nobody typed. Answers how many found no place: these are left out. */
export function answerTo(id: RecipientField, addresses: readonly string[]): number {
  setComposeRecipients(id, addresses.slice(0, MOST_RECIPIENTS).join('; '));
  return Math.max(0, addresses.length - MOST_RECIPIENTS);
}

/** The three fields, with what is typed in them. */
export const allRecipients = (): Recipients => {
  const [to, cc, bcc] = RECIPIENT_FIELDS.map((id) => addressesIn(recipientFieldValue(id, true)));
  return { to: to!, cc: cc!, bcc: bcc! };
};

export function setAllRecipients({ to, cc, bcc }: Recipients): void {
  for (const [index, people] of [to, cc, bcc].entries()) setComposeRecipients(RECIPIENT_FIELDS[index]!, people.join('; '));
}

/** Says whom the last fillings left out. */
export function tellLeftOut(leftOut: number): void {
  if (leftOut > 0) composeNotice(`${TOO_MANY_RECIPIENTS} ${leftOut} left out.`, true);
}

/** Makes a chip of one entry. False when it is no address, or several entries; fails when there is no place for it. */
function takeEntry(id: RecipientField, value: string = $(`#${id}`).value): boolean {
  const [entry = '', another] = entriesOf(value);
  const address = addressOf(entry);
  if (another || !isAddress(address)) return false;
  changeChips(id, withRecipient(chips[id], address));
  $(`#${id}`).value = '';
  hideSuggestions(id);
  return true;
}

function commitComposeRecipient(id: RecipientField, value?: string): boolean {
  const isTaken = takeEntry(id, value);
  if (isTaken) $(`#${id}`).focus();
  return isTaken;
}

/** The chips with what is typed. Where these are too many, those who find a place are chips before it fails. */
function withTyped(id: RecipientField, typed: string, required: boolean): string[] {
  try {
    return confirmedRecipients(chips[id], typed, required);
  } catch (failure) {
    if ((failure as Error).message === TOO_MANY_RECIPIENTS) setComposeRecipients(id, recipientFieldValue(id, true));
    throw failure;
  }
}

const named = (entry: string): string[] => {
  const message = shownMessage();
  return message ? namedIn(entry, message.profile) : [];
};

/** Until the address book is there, whoever is known may be somebody else of that name. */
const isAwaited = (): boolean => isBookAwaited(shownMessage()?.profile ?? '');

/** Makes recipients of those whose whole names are among the entries, and gives the others. */
function withoutNamed(id: RecipientField, entries: readonly string[]): string[] {
  return entries.filter((entry) => {
    const [address, another] = isAwaited() ? [] : named(entry);
    if (!address || another) return true;
    changeChips(id, withRecipient(chips[id], address));
    return false;
  });
}

/** Whoever has typed a whole name means it, also where they go on by a press. */
function takeNamed(id: RecipientField): void {
  const field = $(`#${id}`);
  const entries = entriesOf(field.value);
  const others = withoutNamed(id, entries);
  if (others.length === entries.length) return;
  field.value = others.join('; ');
  hideSuggestions(id);
}

/** Whoever is suggested for the name of several people, or of somebody without an address, may be somebody else. */
function refuseUnclear(id: RecipientField): void {
  for (const entry of entriesOf($(`#${id}`).value)) {
    const [address, another] = named(entry);
    if (another) throw new Error(`There are several people called ${entry}. Choose one of them.`);
    if (!address && namedAs(entry, contactsOf(shownMessage()!.profile)).length > 0)
      throw new Error(`There is no email address for ${entry}.`);
  }
}

/** What was typed and ended before the address book was there. */
const ended = new Map<RecipientField, string>();

/** Whoever goes on means an address, whoever has that very name, or else whom the field suggests first. */
function endTyped(id: RecipientField): void {
  if (takeEntry(id)) return;
  if (isAwaited()) ended.set(id, $(`#${id}`).value);
  else {
    takeNamed(id);
    refuseUnclear(id);
    takeEntry(id, suggestedAddresses(id)[0]);
  }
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

/** Makes chips of all that is typed. Fails, with the field in sight, when something is no address. */
export function confirmComposeRecipients(id: RecipientField, required = false): void {
  const field = $(`#${id}`);
  try {
    takeNamed(id);
    refuseUnclear(id);
    setChips(id, withTyped(id, field.value, required));
    field.value = '';
  } catch (failure) {
    if (id !== 'composeTo') showComposeCopies(true);
    field.setAttribute('aria-invalid', 'true');
    field.scrollIntoView({ block: 'center' });
    field.focus();
    said = (failure as Error).message;
    throw failure;
  }
}

const countCopies = (): number => copyCount(COPIES.map((id) => ({ chips: chips[id], typed: $(`#${id}`).value })));

/** Shows or hides Cc and Bcc; without an argument they show when somebody stands in them. */
export function showComposeCopies(open: boolean = countCopies() > 0): void {
  $('#composeCcField').hidden = !open;
  $('#bccField').hidden = !open;
  $('#composeCopyToggle').setAttribute('aria-expanded', String(open));
  const count = countCopies();
  $('#composeCopyToggle').textContent = open || count === 0 ? 'Cc/Bcc' : `Cc/Bcc · ${count}`;
}

export function toggleComposeCopies(): void {
  const opens = !!$('#composeCcField').hidden;
  showComposeCopies(opens);
  if (opens) $('#composeCc').focus();
}

const inWords = (act: () => void): void => {
  try {
    act();
  } catch (failure) {
    said = (failure as Error).message;
    composeNotice(said, true);
  }
};

export function onComposeRecipientKeydown(event: KeyboardEvent): void {
  const field = event.target as HTMLInputElement;
  const id = field.id as RecipientField;
  if (event.isComposing) return;
  if (moveThroughSuggestions(id, event)) return;
  const pressed = $(`#${id}Chips`).querySelector('[aria-pressed="true"]');
  if (pressed && (event.key === 'Backspace' || event.key === 'Delete')) {
    event.preventDefault();
    dropChip(id, pressed.textContent);
    return;
  }
  if (event.key === 'Enter') {
    event.preventDefault();
    const suggested = suggestedAddresses(id);
    const isName = entriesOf(field.value).some((entry) => !isAddress(addressOf(entry)));
    inWords(() => {
      if (isName && (suggested[0] || isAwaited())) endTyped(id);
      else if (!takeEntry(id, entryTaken(field.value, suggested))) confirmComposeRecipients(id);
    });
  } else if (event.key === 'Tab' && !event.shiftKey && (suggestedAddresses(id).length > 0 || isAwaited())) {
    inWords(() => endTyped(id));
  } else if (event.key === 'Escape' && suggestedAddresses(id).length > 0) {
    // It closes what is in front: the suggestions, not the composer.
    event.preventDefault();
    hideSuggestions(id);
  } else if (event.key === 'Backspace' && !field.value && chips[id].length > 0) changeChips(id, chips[id].slice(0, -1));
}

export function onComposeRecipientInput(id: RecipientField, { isComposing, data }: Partial<InputEvent> = {}): void {
  releaseChips(id);
  settle(id);
  if (!isComposing) takeEnded(id, /[;,]\s*$/.test(data ?? ''));
  suggest(id);
}

/**
 * Makes recipients of the addresses and whole names that a comma or a semicolon has ended. It stays behind any other, so that the next name
 * doesn't stick to that one: it may mean several people, or the address book is on its way.
 */
function takeEnded(id: RecipientField, isTyped: boolean): void {
  const field = $(`#${id}`);
  const found = endedEntries(field.value);
  if (!found?.ended.trim()) return;
  inWords(() => {
    const entries = entriesOf(found.ended);
    const others = withoutNamed(id, entries);
    if (others.every((entry) => isAddress(addressOf(entry)))) {
      changeChips(id, withTyped(id, others.join(';'), false));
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
  if (message) showRecipientSuggestions(id, message.profile, chips[id], (address) => inWords(() => commitComposeRecipient(id, address)));
}
