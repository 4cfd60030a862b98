// The small dialog in which a member hands an order to the broker.
import { ApiError, askServer, textOf } from '#page/asking/ask-server.ts';
import { beginsAnew } from '#page/forms/sent-form.ts';
import { type Arrived, bookingIds, hearFirst } from '#page/sending/booking-ids.ts';
import { busy } from '#page/sending/busy.ts';
import { sendOnce } from '#page/sending/request-ids.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { typePoints } from '#ui/type-points.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { showBeside, writesOn } from '#windows/keyboard/writing-on.ts';
import { answeredEarlier } from '../earlier.ts';
import { type OrderTicket, type TicketPreview, ticketLabels } from '../rules/broker-ticket.ts';
import type { Side } from '../rules/records.ts';
import { nameOfSent, settledWords } from '../rules/settled.ts';
import { find } from './tabs.ts';

const ME = '/marketplace/api/xchg/me';
const TICKETS = `${ME}/tickets`;
/** What the dialog shows and sends, also while another press still waits for its answer. */
let side: Side = 'buy';
let symbol = '';
/** Only the ticket that was asked for last is shown. */
let asked = 0;
/** Until it is there, the one before it stands, and is what somebody presses. */
let shown = 0;
let wanted: [Side, string] = ['buy', ''];
/** What became of an earlier order since then. It stays when the ticket shows. */
let told = { words: '', isError: false };

const ask = <Answer>(path: string, body?: object, key?: string): Promise<Answer> =>
  askServer<Answer>(path, {
    headers: { Accept: 'application/json', 'Content-Type': 'application/json', ...(key && { 'Idempotency-Key': key }) },
    credentials: 'same-origin',
    cache: 'no-store',
    ...(body && { method: 'POST', body: JSON.stringify(body), goesAgain: !!key }),
  });

/** The server's words, else ours. */
const wordsOf = (failure: unknown, otherwise: string): string =>
  (failure instanceof ApiError && textOf(failure.payload.error)) || otherwise;

function say(text = '', isError = false): void {
  const message = find('#exTicketMessage');
  message.textContent = text;
  message.className = text ? `message${isError ? ' error' : ''}` : '';
}

function fill(preview?: TicketPreview): void {
  const { quantity, price } = ticketLabels(preview);
  const facts = {
    side: side === 'buy' ? 'BUY' : 'SELL',
    isin: preview ? preview.isin || preview.symbol : '',
    name: preview?.shortName ?? '',
    account: preview ? preview.account || 'No securities account yet' : '',
  };
  for (const [name, value] of Object.entries(facts)) find<HTMLInputElement>(`[data-ticket-${name}]`).value = value;
  find('label[for="exTicketQty"]').textContent = quantity;
  find('label[for="exTicketPrice"]').textContent = price;
  find('#exTicketActivate').hidden = !preview || !!preview.securitiesAccount;
  find('#exTicketSubmit').hidden = !preview?.securitiesAccount;
}

export async function openTicket(wantedSide: Side, security: string): Promise<void> {
  asked += 1;
  wanted = [wantedSide, security];
  told = { words: '', isError: false };
  const mine = asked;
  const dialog = find<HTMLDialogElement>('#exTicketDialog');
  let preview: TicketPreview | undefined;
  let failed = '';
  try {
    preview = await ask<TicketPreview>(`${TICKETS}/preview?${new URLSearchParams({ security })}`);
  } catch (failure) {
    if (mine !== asked) return;
    // Whoever is signed in without a mailbox reads why they can't trade.
    if (failure instanceof ApiError && failure.status === 401) {
      location.assign(`/register?next=${encodeURIComponent(location.pathname + location.search)}#register`);
      return;
    }
    failed = wordsOf(failure, 'The exchange is not available');
  }
  const earlier = failed ? [] : await news().catch(() => []);
  if (mine !== asked) return;
  side = wantedSide;
  symbol = security;
  shown = mine;
  fill(preview);
  say([failed, ...earlier.map(settledWords), told.words].filter(Boolean).join(' '), !!failed || told.isError);
  if (!dialog.open) {
    showBeside(dialog);
    window.zuntWindowFrame?.attach(dialog);
    ticketStep(true);
  }
  if (preview?.securitiesAccount) (writesOn() ?? find('#exTicketQty')).focus();
}

async function activate(): Promise<void> {
  const mine = shown;
  try {
    await busy(() => ask(`${ME}/securities`, {}));
    if (find<HTMLDialogElement>('#exTicketDialog').open) await openTicket(...wanted);
  } catch (failure) {
    if (mine === shown) say(wordsOf(failure, 'The securities account could not be activated'), true);
  }
}

/** An order whose answer was lost may have arrived. */
const news = async (): Promise<Arrived[]> =>
  bookingIds.unanswered(TICKETS).length ? bookingIds.news(TICKETS, await answeredEarlier()) : [];

async function send(): Promise<void> {
  const [quantity, price] = [find<HTMLInputElement>('#exTicketQty'), find<HTMLInputElement>('#exTicketPrice')];
  const button = find<HTMLButtonElement>('#exTicketSubmit');
  const dialog = find<HTMLDialogElement>('#exTicketDialog');
  const ticket = { symbol, side, price: price.value, qty: quantity.value };
  const mine = shown;
  const isAsSent = (): boolean => quantity.value === ticket.qty && price.value === ticket.price && mine === shown;
  const done = (): void => {
    if (isAsSent()) quantity.value = '';
  };
  /** Whoever has gone on to another order, or closed the dialog, reads which one this is about. */
  const tell = (words: string, isError = false, isLate = false): void => {
    const named = isLate ? words : `${nameOfSent(ticket)}: ${words}`;
    if (mine !== asked) told = { words: named, isError };
    const line = find('#exTradeError');
    if (dialog.open) say(isAsSent() ? words : named, isError);
    // Good news stands there only in place of bad, also of what the dialog said before it was closed.
    else if (isError || isLate || !line.hidden) {
      line.textContent = named;
      line.hidden = false;
    }
  };
  /** Once the line is back. These words name their order. */
  const hearLater = async (): Promise<void> => {
    const arrived = await retry(news, { waits: waitsWithoutEnd() }).catch(() => []);
    if (arrived.some((order) => order.id === id)) done();
    if (arrived.length) tell(arrived.map(settledWords).join(' '), false, true);
  };
  button.disabled = true;
  let id = '';
  try {
    await hearFirst(TICKETS, answeredEarlier, settledWords, true);
    const sent = await sendOnce(bookingIds, [TICKETS, ticket], (requestId) => {
      id = requestId;
      return ask<{ ticket: OrderTicket }>(TICKETS, ticket, requestId);
    });
    tell(`Order ticket ${sent.ticket.no} sent to the broker.`);
    done();
  } catch (failure) {
    tell(failure instanceof ApiError ? wordsOf(failure, 'The ticket could not be sent') : (failure as Error).message, true);
    // Nobody knows what became of it.
    if (bookingIds.sentAt([TICKETS, ticket])) void hearLater();
  } finally {
    button.disabled = false;
  }
}

/** On a phone the device's Back closes the dialog. */
const ticketStep = stepWhileOpen(close);

function close(): void {
  ticketStep(false);
  find<HTMLDialogElement>('#exTicketDialog').close();
}

export function startTickets(): void {
  const dialog = find<HTMLDialogElement>('#exTicketDialog');
  typePoints(dialog);
  find('#exTicketActivate').addEventListener('click', () => void activate());
  find('#exTicketClose').addEventListener('click', close);
  beginsAnew(find('#exTicketForm'));
  find('#exTicketForm').addEventListener('submit', (event) => {
    event.preventDefault();
    if (!find<HTMLButtonElement>('#exTicketSubmit').disabled && !find('#exTicketSubmit').hidden) void send();
  });
  // A button that has just rested leaves the focus with nobody.
  document.addEventListener('keydown', (event) => {
    const { activeElement } = document;
    if (event.key !== 'Escape' || !dialog.open || !(activeElement === document.body || dialog.contains(activeElement))) return;
    event.preventDefault();
    close();
  });
}
