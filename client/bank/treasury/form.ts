// The forms of the treasury. Each keeps what was typed until the bank has taken it.
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import type { Children } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank, render } from '../page.ts';
import { dayInput, field, folded, form, formNamed, KEPT, select, withoutPreset } from '../parts.ts';
import { unitsOf } from '../rules/treasury.ts';
import { say } from '../status-line.ts';
import { postTreasury, treasury } from './book.ts';

const sending = new Set<string>();

async function treasurySubmit(action: string, fields: Record<string, string>): Promise<void> {
  if (sending.has(action)) return;
  sending.add(action);
  const { typed, date } = withoutPreset(action, fields);
  const empty = formAsSent(formNamed(action)!);
  say('Saving…');
  render();
  let refused: unknown;
  try {
    const { result, book } = await postTreasury(action, typed, date);
    empty();
    const opened = action === 'accounts' && book.accounts.find(({ id }) => id === result.id);
    say(opened ? `Treasury account ${opened.number} · ${opened.name} opened.` : 'Saved.');
  } catch (failure) {
    refused = failure;
    say((failure as Error).message, true);
  }
  sending.delete(action);
  render();
  const place = formNamed(action);
  if (refused && place?.isConnected) sayRefusal(place, refused);
}

/** What they book goes with its window, as money does that was about to move. */
const BOOKINGS = ['journals', 'reversals'];

/** The form of an action, ready to be sent. */
export const actionForm = (action: string, button: string, ...fields: Children): HTMLElement =>
  form(
    BOOKINGS.includes(action) ? action : { name: action, mark: KEPT },
    (typed) => treasurySubmit(action, typed),
    ...fields,
    h('button', { class: 'button', name: 'save', disabled: sending.has(action) }, button),
  );

export const treasuryForm = (title: string, action: string, fields: Children): HTMLElement =>
  folded(`treasury ${action}`, [title], actionForm(action, 'Save', ...fields));

export const treasuryField = (name: string, label: string): HTMLLabelElement =>
  field(label, h('input', { name, required: true, maxlength: 500, autocomplete: 'off' }));

export function unitField(): HTMLLabelElement {
  const units = unitsOf(treasury.book ?? {}, bank.currencies);
  const choice = select('currency', [['', 'Choose currency / instrument'], ...units.map((unit) => [unit, unit] as const)], '');
  choice.required = true;
  return field('Currency / instrument', choice);
}

export const evidenceFields = (): HTMLElement[] => [
  field('Value date', dayInput('date')),
  treasuryField('reference', 'Reference'),
  treasuryField('evidence', 'Statement / custody evidence reference'),
];
