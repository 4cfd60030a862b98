// Sends to an address outside: priced first, confirmed as it was priced, and followed to its end.
import { ApiError } from '#page/asking/ask-server.ts';
import { bookingIds, hearFirst } from '#page/sending/booking-ids.ts';
import { sendOnce } from '#page/sending/request-ids.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { bank } from '../page.ts';
import { field, select } from '../parts.ts';
import { type OutgoingTransfer, SENDING_NETWORKS, type WalletCoin } from '../rules/crypto-records.ts';
import { weiText } from '../rules/digital-amounts.ts';
import { say } from '../status-line.ts';
import { cryptoCall, cxLoad, cxOwner, cxState, cxWindow } from './wallet.ts';

const STATUS: Record<string, string> = {
  quoted: 'Review the payment details',
  authorized: 'Preparing transfer',
  signed: 'Submitting transfer',
  submitted: 'Awaiting blockchain finality',
  confirmed: 'Confirmed',
  failed: 'Failed',
};
const FOLLOW_MS = 5000;
const HISTORY = 10;

const stands = ({ amount, symbol, status }: OutgoingTransfer): string =>
  `The transfer of ${amount} ${symbol} ${status === 'confirmed' ? 'was confirmed' : 'is on its way'} after all.`;

/** What left this account, as this device notes it. */
const leaving = (owner: string): string => `/${bank.back ? 'admin' : 'marketplace'}/coins/${owner}`;

/** Fails where an earlier transfer left without an answer, from whatever window. */
function hearOfEarlier(owner: string): Promise<void> {
  const ask = async (): Promise<Record<string, OutgoingTransfer>> => {
    const transfers = await cryptoCall<OutgoingTransfer[]>('outgoing-transfers', undefined, owner);
    const left = new Map(transfers.filter(({ status }) => status !== 'failed').map((one) => [one.id, one]));
    const sent = bookingIds
      .unanswered(leaving(owner))
      .map(({ id, wish: [, body] }) => [id, left.get((body as { quoteId: string }).quoteId)]);
    return Object.fromEntries(sent.filter(([, transfer]) => transfer));
  };
  return hearFirst(leaving(owner), ask, ({ outcome }) => stands(outcome), true);
}

/** Whoever has closed the window hears in the bank's own line what became of a transfer without an answer. It can still fail on its way. */
async function tellLater(id: string, owner: string): Promise<void> {
  const ask = (): Promise<OutgoingTransfer> =>
    cryptoCall<OutgoingTransfer>(`outgoing-transfers/${encodeURIComponent(id)}`, undefined, owner);
  const now = await retry(ask, { waits: waitsWithoutEnd() }).catch(() => {});
  if (!now || now.status === 'quoted' || now.status === 'failed') return;
  say(stands(now));
  void cxLoad(true);
}

export function cxSendDialog(symbol = '', network = ''): void {
  const coins = (cxState?.coins ?? []).filter((coin) => SENDING_NETWORKS.includes(coin.network ?? ''));
  const choices = symbol ? coins.filter((coin) => coin.symbol === symbol && (!network || coin.network === network)).slice(0, 1) : coins;
  const labelOf = (coin: WalletCoin): string => `${coin.displaySymbol ?? coin.symbol} · ${coin.network}`;

  const owner = cxOwner;
  let isClosed = false;
  /** Confirmed without an answer. */
  let unheard = '';
  let inHand: OutgoingTransfer | undefined;
  let isLocked = false;
  let generation = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const coin = select(
    'coin',
    choices.map((one, place) => [String(place), labelOf(one)] as const),
  );
  const recipient = h('input', {
    name: 'recipient',
    required: true,
    placeholder: 'Receiving address or account QR',
    autocomplete: 'off',
    spellcheck: false,
  });
  const amount = h('input', { name: 'amount', required: true, placeholder: 'Amount', inputmode: 'decimal', autocomplete: 'off' });
  const review = h('button', { class: 'button', type: 'submit', disabled: choices.length === 0 }, 'Review transfer');
  const details = h('dl', { class: 'cx-details' });
  const state = h('p', { role: 'status' });
  const confirm = h('button', { class: 'button primary', type: 'button', disabled: true }, 'Confirm and send');
  const check = h('button', { class: 'button', type: 'button', hidden: true }, 'Check transfer status');
  const history = h('div', { class: 'cx-history' });

  const lock = (locked: boolean): void => {
    isLocked = locked;
    for (const control of [coin, recipient, amount]) control.disabled = locked;
    review.disabled = locked || choices.length === 0;
  };
  function show(transfer: OutgoingTransfer): void {
    inHand = transfer;
    if (transfer.status !== 'quoted') {
      unheard = '';
      bookingIds.taken([leaving(owner), { quoteId: transfer.id }]);
    }
    state.textContent = STATUS[transfer.status] ?? transfer.status;
    const fee = (wei: string): string => `${weiText(wei)} ${transfer.feeCurrency}`;
    const facts: [string, string | undefined][] = [
      ['Amount', `${transfer.amount} ${transfer.symbol} · ${transfer.network}`],
      ['To', transfer.recipient],
      ['Network fee paid by', transfer.feeMode === 'sponsored' ? 'DEZEZir treasury' : 'this account'],
      ['Maximum network fee', fee(transfer.maximumNetworkFeeWei)],
      ['Transaction', transfer.transactionHash],
      ['Actual network fee', transfer.actualNetworkFeeWei && fee(transfer.actualNetworkFeeWei)],
      ['Note', transfer.error],
    ];
    details.replaceChildren(...facts.flatMap(([label, value]) => (value ? [h('div', {}, h('dt', {}, label), h('dd', {}, value))] : [])));
  }
  /** What is confirmed is what was priced: anything typed since ends the price. */
  function edited(): void {
    if (isLocked) return;
    generation += 1;
    inHand = undefined;
    confirm.disabled = true;
    details.replaceChildren();
    state.textContent = '';
  }
  for (const control of [coin, recipient, amount]) control.addEventListener('input', edited);

  const follows = newest();
  async function follow(id: string): Promise<void> {
    clearTimeout(timer);
    const isWanted = follows();
    if (isClosed) return;
    try {
      const transfer = await cryptoCall<OutgoingTransfer>(`outgoing-transfers/${encodeURIComponent(id)}`);
      if (isClosed || !isWanted()) return;
      show(transfer);
      const isOver = transfer.status === 'confirmed' || transfer.status === 'failed';
      check.hidden = isOver;
      confirm.disabled = transfer.status !== 'quoted';
      if (isOver) {
        inHand = undefined;
        lock(false);
        void cxLoad(true);
        void showHistory();
      } else if (transfer.status !== 'quoted') timer = setTimeout(() => void follow(id), FOLLOW_MS);
    } catch (failure) {
      if (isClosed || !isWanted()) return;
      state.textContent = (failure as Error).message;
      check.hidden = false;
    }
  }

  async function price(): Promise<void> {
    const chosen = choices[Number(coin.value)];
    if (isLocked || isClosed || !chosen) return;
    generation += 1;
    const asked = generation;
    review.disabled = true;
    confirm.disabled = true;
    inHand = undefined;
    details.replaceChildren();
    state.textContent = 'Calculating network fee…';
    try {
      const quote = await cryptoCall<OutgoingTransfer>('send-quote', {
        symbol: chosen.symbol,
        network: chosen.network,
        recipient: recipient.value.trim(),
        amount: amount.value.trim(),
      });
      if (isClosed || asked !== generation) return;
      show(quote);
      confirm.disabled = false;
    } catch (failure) {
      if (!isClosed && asked === generation) state.textContent = (failure as Error).message;
    } finally {
      if (!isLocked) review.disabled = false;
    }
  }

  confirm.addEventListener('click', async () => {
    if (!inHand || isClosed) return;
    const quoteId = inHand.id;
    confirm.disabled = true;
    lock(true);
    try {
      await hearOfEarlier(owner);
    } catch (failure) {
      state.textContent = (failure as Error).message;
      if (isClosed) say(state.textContent, true);
      confirm.disabled = false;
      return lock(false);
    }
    check.hidden = false;
    try {
      const send = (): Promise<OutgoingTransfer> => cryptoCall('send', { quoteId }, owner);
      const sent = await sendOnce(bookingIds, [leaving(owner), { quoteId }], send, []);
      void cxLoad(true);
      if (isClosed) return;
      show(sent);
      void follow(sent.id);
    } catch (failure) {
      const why = (failure as Error).message;
      // Whether it left is told by the transfer itself.
      if (isClosed) {
        say(why, true);
        return void tellLater(quoteId, owner);
      }
      unheard = quoteId;
      await follow(quoteId);
      if (isClosed || inHand?.status !== 'quoted') return;
      state.textContent = why;
      // Refused for certain: another amount can be sent instead.
      if (!(failure instanceof ApiError && failure.status === 409)) return;
      unheard = '';
      check.hidden = true;
      lock(false);
    }
  });
  check.addEventListener('click', () => void (inHand && follow(inHand.id)));

  async function showHistory(): Promise<void> {
    try {
      const transfers = await cryptoCall<OutgoingTransfer[]>('outgoing-transfers');
      if (isClosed) return;
      const view = (transfer: OutgoingTransfer): void => {
        // A price that is still on its way belongs to what was typed.
        generation += 1;
        lock(true);
        confirm.disabled = true;
        inHand = transfer;
        void follow(transfer.id);
      };
      history.replaceChildren(
        ...transfers
          .slice(0, HISTORY)
          .map((transfer) =>
            h(
              'p',
              {},
              `${transfer.amount} ${transfer.symbol} · ${transfer.status}`,
              h('button', { class: 'text-button', type: 'button', onclick: () => view(transfer) }, 'View'),
            ),
          ),
      );
    } catch (failure) {
      if (!isClosed) history.textContent = (failure as Error).message;
    }
  }

  const content = h(
    'div',
    { class: 'cx-send' },
    h('p', { class: 'quiet' }, `Account ${cxState?.account.code ?? ''}`),
    choices.length === 0 &&
      h('p', { role: 'status' }, `Sending ${symbol || 'this currency'}${network && ` on ${network}`} is not configured for this account`),
    h(
      'form',
      {
        class: 'cx-send-form',
        onsubmit(event) {
          event.preventDefault();
          void price();
        },
      },
      field('Currency and blockchain', coin),
      field('Recipient', recipient),
      field('Amount', amount),
      review,
    ),
    details,
    state,
    h('div', { class: 'sec-sides' }, confirm, check),
    h('h4', {}, 'Recent outgoing transfers'),
    history,
  );
  cxWindow('Send cryptocurrency', content, {
    onClose() {
      isClosed = true;
      clearTimeout(timer);
      if (unheard) void tellLater(unheard, owner);
    },
  });
  void showHistory();
}
