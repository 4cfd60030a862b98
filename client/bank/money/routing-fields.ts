// What another bank must know to find an account there.
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { BANK_COUNTRIES } from '../countries.ts';
import { field, select } from '../parts.ts';
import type { KnownRouting } from '../rules/destinations.ts';
import type { RoutingField } from '../rules/treasury.ts';

const ROUTING: [name: RoutingField, label: string, longest: number, required?: boolean][] = [
  ['accountHolder', 'Recipient name', 300, true],
  ['holderAddress', 'Recipient address', 300],
  ['bankName', 'Bank name', 300, true],
  ['country', 'Bank country', 2, true],
  ['bic', 'BIC / SWIFT', 11],
  ['bankAddress', 'Bank address', 300],
  ['aba', 'ABA routing number', 300],
  ['transitNumber', 'Transit number', 300],
  ['institutionNumber', 'Institution number', 300],
  ['intermediaryBank', 'Intermediary bank', 300],
  ['intermediaryBic', 'Intermediary BIC / SWIFT', 11],
  ['intermediaryAccount', 'Intermediary account', 300],
];

/** The way to an account elsewhere. Each destination keeps what was typed for it; all else follows the register. */
export function routingFields(key: string, values: KnownRouting, typed: (name: string, value: string) => void): HTMLElement {
  return lasting<KnownRouting>(
    `routing ${key}`,
    [],
    (): Part<KnownRouting> => {
      const controls = ROUTING.map(([name, label, maxlength, required]) => {
        const control =
          name === 'country'
            ? select(name, [['', 'Choose bank country'], ...BANK_COUNTRIES])
            : h('input', { name, maxlength, autocomplete: 'off' });
        control.required = !!required;
        return { name, label, control };
      });
      const node = h(
        'div',
        { class: 'bk-routing' },
        controls.map(({ label, control }) => field(label, control)),
      );
      node.addEventListener('input', ({ target }) => {
        const { name, value } = target as HTMLInputElement;
        typed(name, value);
      });
      return {
        node,
        show(known) {
          for (const { name, control } of controls) {
            const value = known[name] ?? '';
            if (control.value !== value) control.value = value;
          }
        },
      };
    },
    values,
  );
}
