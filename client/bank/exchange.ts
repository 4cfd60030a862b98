// Exchanging money between two of the member's accounts, with a quote while the amount is typed.
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { bank, shownAccount } from './page.ts';
import { amountField, feeNote, field, fieldsOf, form, select } from './parts.ts';
import { book, request } from './request.ts';
import { activeOf } from './rules/accounts.ts';
import { isSomething } from './rules/money.ts';
import type { BankAccount, Quote } from './rules/records.ts';
import { typedIn } from './typed.ts';

const PAUSE_MS = 350;

let pause: ReturnType<typeof setTimeout> | undefined;
const quotes = newest();

const inWords = ({ from, to, rate, converted, fee, source }: Quote): string =>
  [
    `1 ${from} = ${rate} ${to}`,
    `you receive ${converted}`,
    isSomething(fee) && `commission ${fee}`,
    source === 'ecb' ? 'ECB rate' : 'live rate',
  ]
    .filter(Boolean)
    .join(' · ');

/** Asks for a quote once typing pauses. An answer that a later change has overtaken is not shown. */
function askForQuote(fields: HTMLFormElement, line: HTMLElement): void {
  clearTimeout(pause);
  const wanted = quotes();
  line.textContent = '';
  const entries = fieldsOf(fields);
  if (!entries.amount?.trim()) return;
  pause = setTimeout(async () => {
    const words = await request<Quote>(`/exchange/quote?${new URLSearchParams(entries)}`).then(inWords, ({ message }: Error) => message);
    if (wanted()) line.textContent = words;
  }, PAUSE_MS);
}

export function exchangeForm(): HTMLElement[] {
  const title = h('h2', {}, 'CURRENCY EXCHANGE');
  const accounts = activeOf(bank.data!.accounts);
  if (new Set(accounts.map(({ currency }) => currency)).size < 2) {
    return [title, h('p', { class: 'quiet' }, 'Open an account in another currency to exchange.')];
  }
  const source = accounts.find(({ id }) => id === typedIn('exchange', 'from', shownAccount()?.id)) ?? accounts[0]!;
  const from = select(
    'from',
    accounts.map(({ id, number, balanceText }) => [id, `${number} · ${balanceText}`]),
    source.id,
  );
  const targetsOf = ({ currency: own }: BankAccount): HTMLOptionElement[] =>
    accounts
      .filter(({ currency }) => currency !== own)
      .map(({ id, number, currency }) => h('option', { value: id }, `${number} · ${currency}`));
  const into = h('select', { name: 'to' }, targetsOf(source));
  const typed = typedIn('exchange', 'to');
  if ([...into.options].some(({ value }) => value === typed)) into.value = typed;
  from.addEventListener('change', () => {
    into.replaceChildren(...targetsOf(accounts.find(({ id }) => id === from.value)!));
    // What it shows now counts as chosen.
    into.dispatchEvent(new Event('input', { bubbles: true }));
  });

  const line = h('output', { class: 'bk-quote', dataset: { fxQuote: '' } });
  const fields = form(
    'exchange',
    ({ from, to, amount }) => book({ path: '/exchange', body: { from, to, amount }, done: 'Exchanged.', form: 'exchange' }),
    field('From', from),
    field('Into', into),
    amountField('exchange'),
    line,
    h('button', { class: 'button', name: 'exchange' }, 'Exchange'),
    feeNote('exchange', 'Commission'),
  );
  fields.dataset.exchange = '';
  // A choice tells of itself twice, and the targets have changed by the second time.
  const ask = (): void => askForQuote(fields, line);
  fields.addEventListener('change', ({ target }) => target instanceof HTMLSelectElement && ask());
  fields.addEventListener('input', ({ target }) => target instanceof HTMLInputElement && ask());
  ask();
  return [title, fields];
}
