// Exchanging money between two of the member's accounts, with a quote while the amount is typed.
import { h, hear } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { book } from '../act.ts';
import { bank, render, shownAccount } from '../page.ts';
import { amountField, feeNote, field, fieldsOf, form, formNamed, payeeOf, payerOf, select, shownFee } from '../parts.ts';
import { request } from '../request.ts';
import { activeOf } from '../rules/accounts.ts';
import { isSomething } from '../rules/money.ts';
import type { Quote } from '../rules/records.ts';

const PAUSE_MS = 350;

let pause: ReturnType<typeof setTimeout> | undefined;
const quotes = newest();
let quote = '';
/** What the quote says that it costs. */
let quotedFee: string | undefined;

const inWords = ({ from, to, rate, converted, fee, source }: Quote): string =>
  [
    `1 ${from} = ${rate} ${to}`,
    `you receive ${converted}`,
    isSomething(fee) && `commission ${fee}`,
    source === 'ecb' ? 'ECB rate' : 'live rate',
  ]
    .filter(Boolean)
    .join(' · ');

function showQuote(words: string): void {
  quote = words;
  render();
}

/** Asks for a quote once typing pauses. An answer that a later change has overtaken is not shown. */
function askForQuote(): void {
  clearTimeout(pause);
  const wanted = quotes();
  quotedFee = undefined;
  showQuote('');
  const typed = fieldsOf(formNamed('exchange')!);
  if (!typed.amount?.trim()) return;
  pause = setTimeout(async () => {
    const answer = await request<Quote>(`/exchange/quote?${new URLSearchParams(typed)}`).catch((failure: Error) => failure);
    if (!wanted()) return;
    quotedFee = 'fee' in answer ? answer.fee : undefined;
    showQuote('fee' in answer ? inWords(answer) : answer.message);
  }, PAUSE_MS);
}

export function exchangeForm(): HTMLElement[] {
  const title = h('h2', {}, 'CURRENCY EXCHANGE');
  const accounts = activeOf(bank.data!.accounts);
  if (new Set(accounts.map(({ currency }) => currency)).size < 2) {
    return [title, h('p', { class: 'quiet' }, 'Open an account in another currency to exchange.')];
  }
  const source = payerOf('exchange', accounts) ?? accounts.find(({ id }) => id === shownAccount()?.id) ?? accounts[0]!;
  const from = accounts.map(({ id, number, balanceText }) => [id, `${number} · ${balanceText}`] as const);
  const into = accounts
    .filter(({ currency }) => currency !== source.currency)
    .map(({ id, number, currency }) => [id, `${number} · ${currency}`] as const);
  const target = select('to', into, payeeOf('exchange'));
  // Another currency begins anew.
  target.dataset.key = `into from ${source.currency}`;
  const exchange = async ({ from, to, amount }: Record<string, string>): Promise<void> => {
    await book({
      path: '/exchange',
      body: { from, to, amount },
      fee: quotedFee ?? shownFee('exchange', source.currency, amount),
      done: 'Exchanged.',
      form: 'exchange',
      after: () => {
        quotes();
        quote = '';
      },
    });
    // What was not booked may cost something else now.
    askForQuote();
  };
  return [
    title,
    form(
      { name: 'exchange', mark: 'exchange' },
      exchange,
      field('From', listening(select('from', from, source.id))),
      field('Into', listening(target)),
      listening(amountField()),
      h('output', { class: 'bk-quote', dataset: { fxQuote: '' } }, quote),
      h('button', { class: 'button', name: 'exchange' }, 'Exchange'),
      feeNote('exchange', 'Commission'),
    ),
  ];
}

/** The accounts to choose from follow the first choice before anybody is asked what it brings. */
function listening<Part extends HTMLElement>(part: Part): Part {
  hear(part, 'input', () => {
    render();
    askForQuote();
  });
  return part;
}
