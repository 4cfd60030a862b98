import { h } from '#ui/h.ts';
import { currencyField, field, select } from '../parts.ts';
import { treasuryField, treasuryForm, unitField } from './form.ts';

const TYPES = [
  ['common', 'Common account'],
  ['suspense', 'Suspense account'],
] as const;

/** On the sponsor screen, where the number is always given by the bank and the account holds a currency. */
export const openTreasuryForm = (title: string): HTMLElement =>
  treasuryForm(title, 'accounts', [
    field('Account', select('type', TYPES, 'common')),
    treasuryField('name', 'Account name'),
    currencyField(),
  ]);

export const accountForm = (): HTMLElement =>
  treasuryForm('Open Common / Suspense account', 'accounts', [
    field('Account type', select('type', TYPES, 'common')),
    field('Account number (optional; assigned automatically if blank)', h('input', { name: 'number', maxlength: 40, autocomplete: 'off' })),
    treasuryField('name', 'Account name'),
    unitField(),
  ]);
