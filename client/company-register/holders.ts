// The shareholders of a company that is registered here, each in a row of its own.
import type { CompanyHolder } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { controlNamed, showEuropean } from './fields.ts';
import { grouped, plainNumber } from './rules/numbers.ts';

type Holder = Partial<CompanyHolder>;

/** What a row knows besides its fields. */
const rowsOf = new WeakMap<Element, Pick<CompanyHolder, 'id' | 'address'>>();

export function holderRow(
  { id = '', name = '', email = '', address = '', shares = '' }: Holder,
  isLocked: boolean,
  removed = () => {},
): HTMLElement {
  const input = (key: string, placeholder: string, more: object): HTMLInputElement =>
    h('input', { class: 'input', name: key, placeholder, 'aria-label': placeholder, autocomplete: 'off', disabled: isLocked, ...more });
  const sharesField = input('holderShares', 'Shares', { inputmode: 'numeric', maxlength: 40, value: shares && grouped(shares) });
  showEuropean(sharesField);
  const row = h(
    'div',
    { class: 'xr-holder' },
    input('holderName', 'Name', { maxlength: 120, value: name }),
    input('holderEmail', 'Email', { type: 'email', maxlength: 254, value: email }),
    sharesField,
    !isLocked &&
      h(
        'button',
        {
          class: 'icon-button',
          type: 'button',
          title: 'Remove',
          'aria-label': 'Remove shareholder',
          onclick() {
            row.remove();
            removed();
          },
        },
        icon('i-x'),
      ),
    address && h('small', {}, address),
  );
  rowsOf.set(row, { id, address });
  return row;
}

export const holderId = (row: Element): string => rowsOf.get(row)?.id ?? '';

/** The rows as they are sent; one without a name and shares is no shareholder. */
export const holderValues = (container: Element): CompanyHolder[] =>
  [...container.querySelectorAll('.xr-holder')]
    .map((row) => ({
      ...rowsOf.get(row)!,
      name: controlNamed(row, 'holderName')!.value,
      email: controlNamed(row, 'holderEmail')!.value,
      shares: plainNumber(controlNamed(row, 'holderShares')!.value),
    }))
    .filter(({ name, shares }) => name.trim() || shares.trim());
