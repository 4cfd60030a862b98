// Staff block a customer, with a note that says what unblocks them.
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { act } from '../act.ts';
import { bank, render } from '../page.ts';
import { form, KEPT } from '../parts.ts';
import { load, send } from '../request.ts';
import type { Customer } from '../rules/records.ts';

/** The customer whose block is being written. */
let blocking = '';
export const isBeingBlocked = ({ key, canBlock }: Customer): boolean => blocking === key && canBlock;

/** What one can do with a customer now has the focus, when what was pressed is gone. */
function focusActions(key: string, part = '.bk-actions :is(input, button:enabled)'): void {
  const next = bank.view.querySelector<HTMLElement>(`[data-row="${CSS.escape(key)}"] ${part}`);
  // On a Mac a press on a button leaves the focus to the list around it.
  if (document.activeElement?.contains(next)) next?.focus();
}

function block(key: string, isOpen = true): void {
  blocking = isOpen ? key : '';
  render();
  focusActions(key);
}

async function change(way: 'block' | 'unblock', customer: string, body: object, done: string): Promise<void> {
  const isThere = stillThere();
  await act({
    // After a failure the page has read how it stands: the next press is another.
    work: () => sendOnce(requestIds(), way, (requestId) => send(`/customers/${way}`, { customer, ...body, requestId })),
    done,
    form: `block ${customer}`,
    after() {
      if (bank.customer === customer) return;
      Object.assign(bank, { customer, selected: '' });
      void load();
    },
    closes() {
      // By now that of somebody else may be open.
      if (blocking === customer) blocking = '';
    },
  });
  // On a slow line people press Enter again: at "Unblock" that would take the block back.
  if (isThere()) focusActions(customer, way === 'block' ? '.bk-pick' : undefined);
}

export function blockActions(customer: Customer): HTMLTableCellElement {
  const { key, canBlock, canUnblock } = customer;
  const button = (label: string, isOffered: boolean, press: () => unknown): HTMLButtonElement =>
    h('button', { class: 'text-button', type: 'button', disabled: !isOffered, onclick: press }, label);
  const note = 'What the user must do to unblock';
  const parts = isBeingBlocked(customer)
    ? form(
        { name: `block ${key}`, mark: KEPT },
        (typed) => change('block', key, { note: typed.note }, 'Blocked. ChatIXO tells the user what unblocks the account.'),
        h('input', {
          class: 'input',
          name: 'note',
          required: true,
          maxlength: 300,
          placeholder: note,
          'aria-label': note,
          autocomplete: 'off',
        }),
        h('button', { class: 'button', name: 'block' }, 'Block'),
        h('button', { class: 'text-button', type: 'button', 'aria-label': 'Cancel', onclick: () => block(key, false) }, '×'),
      )
    : [button('Block', canBlock, () => block(key)), button('Unblock', canUnblock, () => change('unblock', key, {}, 'Unblocked.'))];
  // The row opens its customer; these do not.
  return h('td', { class: 'bk-actions', onclick: (event) => event.stopPropagation() }, fill(h('div'), parts));
}

/** A row is drawn anew when its record is another, so the one whose block is being written becomes one; all others stay. */
export const withBlockForm = (customers: readonly Customer[]): readonly Customer[] =>
  blocking ? customers.map((one) => (isBeingBlocked(one) ? { ...one, isBeingBlocked: true } : one)) : customers;
