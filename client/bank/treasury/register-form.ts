// Editing the accounts that the bank keeps at other banks. Each record's edit lives on until it is saved or given up, and saves reach the
// bank one after another.
import { isUnsure } from '#page/waiting/retry.ts';
import { h, hear } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { BANK_COUNTRIES } from '../countries.ts';
import { bank, render } from '../page.ts';
import { field, folded, form, formNamed, KEPT, select, unfold } from '../parts.ts';
import { request } from '../request.ts';
import {
  NEEDED_ROUTING,
  NEW_COMMON,
  type NetworkAccount,
  ROUTING_LENGTHS,
  type RoutingField,
  type TreasuryBook,
} from '../rules/treasury.ts';
import { postTreasury, treasury } from './book.ts';

export const NEW = 'new';

interface Edit {
  /** Of the record as it was when the edit began. */
  revision: string;
  isSaving: boolean;
  error: string;
  /** What had no answer. */
  sent?: Record<string, string>;
  /** What was stored without one. */
  stored?: Pick<NetworkAccount, 'id' | 'revision' | 'currency' | 'commonAccountId'>;
}
const edits = new Map<string, Edit>();
/** What is looked for in the register. */
export const register = { query: '' };

export const isEdited = (key: string): boolean => edits.has(key);
const formOf = (key: string): string => `network ${key}`;
export const entryOf = (id: string): string => `account ${id}`;

export function edit(record?: NetworkAccount): void {
  const key = record?.id ?? NEW;
  if (!edits.has(key)) edits.set(key, { revision: record?.revision ?? '', isSaving: false, error: '' });
  if (record) unfold(entryOf(record.id));
  render();
  formNamed(formOf(key))?.querySelector<HTMLInputElement>('[name=label]')?.focus();
}

function giveUp(key: string): void {
  edits.delete(key);
  formNamed(formOf(key))?.reset();
  render();
}

function fail(key: string, words: string, isAwaited = true): void {
  const current = edits.get(key);
  if (!current) return;
  current.error = words;
  render();
  if (isAwaited) formNamed(formOf(key))?.querySelector<HTMLElement>('[role=alert]')?.focus();
}

/** Whether what had no answer was stored all the same. Fails where the register can't be read: nobody knows yet. */
async function findStored(key: string, current: Edit, sent: Record<string, string>): Promise<void> {
  const { networkAccounts } = await request<TreasuryBook>('/treasury');
  const isSent = (record: NetworkAccount): boolean =>
    (key === NEW || record.id === key) &&
    Object.entries(sent).every(([name, value]) => value === record[name as keyof NetworkAccount] || value === NEW_COMMON);
  const found = networkAccounts.findLast(isSent);
  if (found) current.stored = { ...found, commonAccountId: sent.commonAccountId === NEW_COMMON ? found.commonAccountId : NEW_COMMON };
  current.sent = undefined;
}

/** Whoever has changed more since goes on from what was stored: neither do they meet themselves as somebody else nor make a second record. */
function goingOn(typed: Record<string, string>, { stored }: Edit): Partial<NetworkAccount> {
  if (!stored) return {};
  const { id, revision, currency, commonAccountId } = stored;
  return { id, revision, ...(typed.commonAccountId === NEW_COMMON && typed.currency === currency && { commonAccountId }) };
}

let writes: Promise<unknown> = Promise.resolve();

function save(key: string, typed: Record<string, string>): Promise<unknown> {
  const current = edits.get(key);
  if (!current || current.isSaving) return writes;
  Object.assign(current, { isSaving: true, error: '' });
  const isThere = stillThere();
  const body = { ...typed, registerVersion: '2', ...(key !== NEW && { id: key, revision: current.revision }) };
  render();
  writes = writes.then(async () => {
    try {
      const { sent } = current;
      if (sent && JSON.stringify(sent) !== JSON.stringify(typed)) await findStored(key, current, sent);
      const { result } = await postTreasury('network-accounts', { ...body, ...goingOn(typed, current) });
      register.query = '';
      unfold(entryOf(result.id ?? key));
      giveUp(key);
    } catch (failure) {
      current.isSaving = false;
      if (isUnsure(failure)) current.sent ??= typed;
      fail(key, (failure as Error).message, isThere());
    }
  });
  return writes;
}

const MAIN: [name: RoutingField | 'evidence', label: string][] = [
  ['bankName', 'Bank name'],
  ['accountHolder', 'Account holder'],
];
const AFTER: typeof MAIN = [
  ['bic', 'BIC / SWIFT (optional)'],
  ['aba', 'ABA routing number (optional)'],
  ['bankAddress', 'Bank address'],
  ['holderAddress', 'Account holder address'],
];
const MORE: typeof MAIN = [
  ['transitNumber', 'Transit number'],
  ['institutionNumber', 'Institution number'],
  ['intermediaryBank', 'Intermediary / correspondent bank'],
  ['intermediaryBic', 'Intermediary BIC / SWIFT'],
  ['intermediaryAccount', 'Intermediary account / IBAN'],
  ['reference', 'Payment reference'],
  ['evidence', 'Source / SSI document reference'],
];

const currencyNames = new Intl.DisplayNames(['en'], { type: 'currency' });
const countries = [...BANK_COUNTRIES].sort(([, one], [, other]) => one.localeCompare(other));

export function registerForm(key: string, record?: NetworkAccount): HTMLElement {
  const { isSaving, error } = edits.get(key)!;
  const typed = (name: string): string | undefined => (formNamed(formOf(key))?.elements.namedItem(name) as HTMLSelectElement | null)?.value;
  const input = ([name, label]: (typeof MAIN)[number]): HTMLLabelElement =>
    field(
      label,
      h('input', {
        ...{ name, value: record?.[name], maxlength: ROUTING_LENGTHS[name], autocomplete: 'off' },
        required: (NEEDED_ROUTING as readonly string[]).includes(name),
        ...(name === 'aba' && { inputmode: 'numeric', pattern: '\\d{9}', title: 'Nine digits' }),
      }),
    );
  const choice = (name: string, label: string, choices: readonly (readonly [string, string])[], value: string): HTMLLabelElement => {
    const control = select(name, choices, value);
    control.required = true;
    hear(control, 'change', render);
    return field(label, control);
  };
  const currency = typed('currency') ?? record?.currency ?? '';
  const type = typed('accountType') ?? (record?.accountType || 'iban');
  const common = treasury.book!.accounts.filter((one) => one.type === 'common' && one.currency === currency);
  const currencies = treasury.book!.currencies ?? bank.currencies;
  const check = ({ currentTarget }: Event): void => {
    if (!(currentTarget as HTMLButtonElement).form!.checkValidity()) fail(key, 'Complete the highlighted required field before saving.');
  };
  return form(
    key === NEW ? { name: formOf(key), mark: KEPT } : formOf(key),
    (fields) => save(key, fields),
    h(
      'fieldset',
      { disabled: isSaving },
      h('h3', {}, record ? 'Edit network account' : 'Add network account'),
      input(['label', 'Account label']),
      choice('country', 'Bank country', [['', 'Choose country'], ...countries], record?.country ?? ''),
      choice(
        'currency',
        'Currency',
        [['', 'Choose currency'], ...currencies.map((code) => [code, `${code} · ${currencyNames.of(code)}`] as const)],
        record?.currency ?? '',
      ),
      choice(
        'commonAccountId',
        'Common account',
        [
          ['', 'Choose a numbered Common account'],
          ...common.map((one) => [one.id, `${one.number} · ${one.name} · ${one.currency}`] as const),
          [NEW_COMMON, 'Create a separate numbered Common account'],
        ],
        record?.commonAccountId ?? '',
      ),
      MAIN.map(input),
      choice(
        'accountType',
        'Account identifier',
        [
          ['iban', 'IBAN'],
          ['account', 'Standard account number'],
        ],
        record?.accountType || 'iban',
      ),
      input(['accountNumber', type === 'iban' ? 'IBAN' : 'Account number']),
      AFTER.map(input),
      folded(
        `routing of ${key}`,
        ['Additional routing and standing settlement instructions'],
        h('div', { class: 'bk-routing' }, MORE.map(input)),
      ),
      h(
        'p',
        { class: 'quiet' },
        'Standing account details shared across the platform. Daily transaction amounts come from the ledger, not this register.',
      ),
      isSaving && h('p', { role: 'status' }, 'Saving account…'),
      error && h('p', { class: 'error', role: 'alert', tabindex: -1 }, error),
      h(
        'div',
        { class: 'tools' },
        h('button', { class: 'button primary', name: 'save', onclick: check }, 'Save account'),
        h('button', { class: 'button', type: 'button', onclick: () => giveUp(key) }, 'Cancel'),
      ),
    ),
  );
}
