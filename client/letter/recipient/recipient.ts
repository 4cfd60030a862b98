// The address at the top of the letter.
import type { StoredContact } from '#contacts/rules/contact.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { fieldInUse, isLeftBehind } from '#windows/keyboard/keyboard.ts';
import { LETTER_HEAD } from '../assistant/written-lines.ts';
import { $ } from '../dom.ts';
import { emptyParagraph } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { addressLines, letterRecipientAddressIncomplete } from '../rules/address-block.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { focusLetterReferenceLine } from '../writing/date-rows.ts';
import { bodyAround, rememberedSelection, writeOn } from '../writing/selection.ts';

export const letterRecipient = (): StoredContact | undefined => page.contacts.find(({ id }) => id === state.letterSelectedRecipientId);

export function selectLetterRecipient(id: string): void {
  if (page.contacts.some((contact) => contact.id === id)) state.letterSelectedRecipientId = id;
  showLetterRecipient();
}

/** Whom the letter goes to, in the panel beside it. */
export function showLetterRecipient(): void {
  const contact = letterRecipient();
  const name = contact?.name || contact?.email || 'Choose a recipient';
  for (const id of ['#letterRecipientName', '#letterWhom'] as const) $(id).textContent = name;
  $('#letterRecipientDetail').textContent = contact ? contact.organization || contact.email : 'From your contacts';
  if (!completing.isConnected) $('#letterManualContact').after(completing);
  completing.hidden = !contact || !letterRecipientAddressIncomplete(contact);
}

const completing = h(
  'button',
  { class: 'text-button', type: 'button', onclick: () => completeAddress(letterRecipient()!) },
  'Complete the address',
);

/** Whoever was in the text goes on there, and anybody else at the reference. */
export function goOnBelowAddress(): void {
  const place = rememberedSelection()?.startContainer;
  const line = place && (place instanceof Element ? place : place.parentElement!);
  if (!line || line === bodyAround(line) || line.closest(LETTER_HEAD)) focusLetterReferenceLine();
  else if (!isLeftBehind()) writeOn();
}

function takeAddressOff(): void {
  for (const row of state.letterRecipientAddressNodes) row.remove();
  state.letterRecipientAddressNodes = [];
}

export function insertLetterRecipientAddress(): void {
  const contact = letterRecipient();
  if (!contact) return;
  takeAddressOff();
  const lines = addressLines(contact).map((line) => h('p', { style: 'font-size: 8pt' }, line));
  const rows = [...lines, emptyParagraph(), emptyParagraph()];
  for (const row of rows) row.dataset.letterRecipientBlock = '1';
  $('#letterDocument').prepend(...rows);
  // Whoever writes on meanwhile stays there.
  if (!bodyAround(fieldInUse())) goOnBelowAddress();
  state.letterRecipientAddressNodes = rows;
  invalidateLetterCertification();
  recordLetterEvent(`Recipient inserted: ${contact.name}`);
}

/** Whose address is being completed for this letter, as it was. */
let awaited: StoredContact | undefined;
let follows = false;

/** What was saved of it stands on the letter, and the person goes on there: within a country nobody names it. */
function takeCompletedAddress(): void {
  const contact = letterRecipient();
  if (!awaited || contact?.id !== awaited.id || addressLines(contact).join() === addressLines(awaited).join()) return;
  awaited = undefined;
  if (!$('#letterCreatorDialog').open) return;
  const field = fieldInUse();
  showLetterRecipient();
  insertLetterRecipientAddress();
  if (field) field.focus({ preventScroll: true });
  else bringDialogToFront($('#letterCreatorDialog'));
  toast(`Inserted ${contact.name || 'that contact'}'s address.`);
}

/** Opens a contact where its address is to be completed. */
export async function completeAddress(contact: StoredContact): Promise<void> {
  awaited = contact;
  if (!follows) void services.contacts?.followContacts(takeCompletedAddress);
  follows = true;
  await services.contacts?.completeContact(contact);
}

/** Somebody was chosen. Whoever writes on stays in the letter, also where the address is still to be completed. */
export function takeLetterRecipient(contact: StoredContact): void {
  selectLetterRecipient(contact.id);
  insertLetterRecipientAddress();
  if (letterRecipientAddressIncomplete(contact)) toast(`${contact.name || 'That contact'}'s address isn't fully on file.`);
  else toast(`Inserted ${contact.name || 'that contact'}'s address.`);
}
