// Offline cards pay without a reader: their holder loads them, and whoever gets the card's number and code collects the money.
import { localFormat } from '#page/rules/local-format.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { book } from '../act.ts';
import { bank, render } from '../page.ts';
import { amountField, field, form, formNamed } from '../parts.ts';
import { activeOf } from '../rules/accounts.ts';
import { hoursText, LONGEST_LOAD } from '../rules/cards.ts';
import { transferAccountKey } from '../rules/destinations.ts';
import { isSomething } from '../rules/money.ts';
import type { BankCard, OfflineLoad } from '../rules/records.ts';
import { SHARE_WAYS, type ShareWay, shareText } from '../share-text.ts';

const time = localFormat('en-GB', {
  ...{ day: 'numeric', month: 'short', year: 'numeric' },
  ...{ hour: '2-digit', minute: '2-digit', timeZoneName: 'short' },
});
const offlineTime = (stored: string): string => time.format(new Date(stored));
const windowOf = ({ startsAt, expiresAt }: OfflineLoad): string => `alid from ${offlineTime(startsAt)} to ${offlineTime(expiresAt)}`;

/** What whoever is to be paid needs to know. */
function offlineMessage({ currency }: Pick<BankCard, 'currency'>, load: OfflineLoad): string {
  const address = `${location.origin}/marketplace/hall/${encodeURIComponent(bank.division)}/bank`;
  return [
    `HOLVANT offline card ${load.number} · code ${load.code}`,
    `${currency} ${load.left} reserved for you, v${windowOf(load)}.`,
    `Collect it in the HOLVANT bank (Money · Collect an offline card payment): ${address}`,
    `HOLVANT is ZUNT's bank on ${bank.publicSite}: the payment is made into a HOLVANT account. No outside bank is connected yet.`,
  ].join('\n');
}

const ENDINGS: Record<string, string> = {
  expired: 'The last code expired; what was left is free again.',
  used: 'The last load is collected in full.',
  locked: 'The last code was entered wrong five times: its load is ended.',
};
const PICTURES = { email: () => icon('i-mail'), message: () => icon('i-message-square-text'), whatsapp: () => icon('i-message-circle') };

function loaded(card: BankCard, load: OfflineLoad): HTMLElement {
  const { currency } = card;
  const sums = [
    `Loaded ${currency} ${load.amount}`,
    isSomething(load.collected) && `collected ${load.collected}`,
    `left ${currency} ${load.left}`,
  ];
  const share = (way: ShareWay): void => shareText(way, offlineMessage(card, load), { subject: 'HOLVANT offline card payment' });
  return h(
    'div',
    { class: 'bk-load' },
    h('p', { class: 'code' }, 'Code ', h('strong', { class: 'number' }, load.code)),
    h('p', {}, sums.filter(Boolean).join(' · ')),
    h('p', {}, `V${windowOf(load)}`),
    h(
      'div',
      { class: 'share' },
      (Object.keys(SHARE_WAYS) as ShareWay[]).map((way) =>
        h('button', { class: 'button', type: 'button', onclick: () => share(way) }, PICTURES[way](), SHARE_WAYS[way]),
      ),
    ),
  );
}

const USUAL_HOURS = '24';

function loadForm({ id, currency }: BankCard): HTMLElement {
  const of = `load ${id}`;
  const slider = formNamed(of)?.elements.namedItem('hours') as HTMLInputElement | null | undefined;
  const lasts = hoursText(Number(slider?.value ?? USUAL_HOURS));
  return form(
    of,
    ({ amount, hours }) =>
      book({
        path: `/cards/${encodeURIComponent(id)}/load`,
        body: { amount, hours: Number(hours) },
        done: `Card loaded: its code is valid for ${hoursText(Number(hours))}.`,
        form: of,
      }),
    amountField(`Amount to load (${currency})`),
    field(
      `Code valid for ${lasts}`,
      h('input', {
        ...{ type: 'range', name: 'hours', min: 1, max: LONGEST_LOAD, step: 1, value: USUAL_HOURS },
        ...{ 'aria-label': 'Hours the code is valid', 'aria-valuetext': lasts, oninput: render },
      }),
    ),
    h('button', { class: 'button', name: 'load' }, 'Load the card'),
  );
}

/** The load that waits, else what became of the last one and the way to the next. */
export function offlineBox(card: BankCard): HTMLElement {
  const { offline } = card;
  if (offline?.status === 'valid') return loaded(card, offline);
  return h('div', { class: 'bk-load' }, offline && h('p', {}, ENDINGS[offline.status]), loadForm(card));
}

/** Into which of their own accounts somebody collected last: the next payment goes there too. */
let collectInto = '';

export function collectOfflineForm(): HTMLElement[] {
  const { accounts, unidentified } = bank.data!;
  if (bank.demo || unidentified) return [];
  const digits = (name: string, longest: number, placeholder = ''): HTMLInputElement =>
    h('input', { name, inputmode: 'numeric', maxlength: longest, placeholder, autocomplete: 'off', required: true });
  const active = activeOf(accounts);
  const { number: into } = active.find(({ number }) => number === collectInto) ?? active[0] ?? {};
  const to = h('input', { name: 'to', value: into, maxlength: 60, autocomplete: 'off', required: true });
  return [
    h('h2', {}, 'COLLECT AN OFFLINE CARD PAYMENT'),
    form(
      'collecting',
      (typed) => {
        const { card = '', code, amount, to = '' } = typed;
        const account = transferAccountKey(to);
        const own = active.find(({ number }) => transferAccountKey(number) === account);
        // Written in another way it is the same payment.
        const body = { card: card.replace(/\D/g, ''), code, amount, to: to.includes('@') ? to.trim().toLowerCase() : account };
        return book({
          path: '/offline/collect',
          body,
          done: `Payment collected into ${own?.number ?? to.trim()}.`,
          form: 'collecting',
          after() {
            collectInto = own?.number ?? collectInto;
          },
        });
      },
      field('Offline card number', digits('card', 30, '0000 0000 0000 0000')),
      field('6-digit code', digits('code', 6)),
      amountField(),
      field('Pay into account', to),
      h('button', { class: 'button', name: 'collect' }, 'Collect'),
    ),
  ];
}
