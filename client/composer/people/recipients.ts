// The three fields that say who a message goes to: confirmed addresses as chips, what is typed beside them.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { noteEdit } from '../message.ts';
import { composeNotice, takeNoticeBack } from '../notice.ts';
import {
  addressesIn,
  confirmedRecipients,
  copyCount,
  MOST_RECIPIENTS,
  type Recipients,
  readRecipients,
  recipientsIn,
  TOO_MANY_RECIPIENTS,
  withRecipient,
} from '../rules/recipients.ts';

export const RECIPIENT_FIELDS = ['composeTo', 'composeCc', 'composeBcc'] as const;
export type RecipientField = (typeof RECIPIENT_FIELDS)[number];
const COPIES = ['composeCc', 'composeBcc'] as const;

const chips: Record<RecipientField, readonly string[]> = { composeTo: [], composeCc: [], composeBcc: [] };

/** The chips as one text; with what is typed beside them when that is asked for. */
export const recipientFieldValue = (id: RecipientField, includePending = false): string =>
  [...chips[id], ...(includePending ? [$(`#${id}`).value.trim()] : [])].filter(Boolean).join('; ');

/** Whom the message is for. Whoever is typed counts before being a chip: a draft without them would go to the others alone. */
export const writtenRecipients = (id: RecipientField): string => recipientsIn(recipientFieldValue(id, true)).join('; ');

export const chipsOf = (id: RecipientField): readonly string[] => chips[id];

function setChips(id: RecipientField, addresses: readonly string[]): void {
  chips[id] = addresses;
  renderRecipientChips(id);
  settle(id);
}

/** A recipient was put in or taken out: the draft follows. */
function changeChips(id: RecipientField, addresses: readonly string[]): void {
  setChips(id, addresses);
  noteEdit();
}

/** Fails when there is no place for another one. */
export const addRecipient = (id: RecipientField, address: string): void => changeChips(id, withRecipient(chips[id], address));

/** Fails when something of a text is no address. Where there are too many, those who find a place are taken before it fails. */
export function addRecipients(id: RecipientField, text: string, required = false): void {
  try {
    setChips(id, confirmedRecipients(chips[id], text, required));
  } catch (failure) {
    if ((failure as Error).message === TOO_MANY_RECIPIENTS) setComposeRecipients(id, recipientFieldValue(id, true));
    throw failure;
  }
}

/** What the composer said last about a recipient. */
let said = '';

export function refuse(failure: unknown): void {
  said = (failure as Error).message;
  composeNotice(said, true);
}

/** What was said goes with its cause. */
export function settle(id: RecipientField): void {
  $(`#${id}`).removeAttribute('aria-invalid');
  takeNoticeBack(said);
  said = '';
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

export function releaseChips(id: RecipientField): void {
  for (const chip of $(`#${id}Chips`).children) chip.setAttribute('aria-pressed', 'false');
}

/** In the field, too, these keys take out the recipient that was pressed, and Backspace the last one where nothing is typed. */
export function dropByKey(id: RecipientField, event: KeyboardEvent): void {
  const isBack = event.key === 'Backspace';
  if (!isBack && event.key !== 'Delete') return;
  const pressed = $(`#${id}Chips`).querySelector('[aria-pressed="true"]');
  if (pressed) {
    event.preventDefault();
    dropChip(id, pressed.textContent);
  } else if (isBack && !$(`#${id}`).value && chips[id].length > 0) changeChips(id, chips[id].slice(0, -1));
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
