// The small dialog in which a member hands an order to the broker.
import { ApiError, askServer } from '#page/ask-server.ts';
import { busy } from '#page/busy.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { typePoints } from '#ui/type-points.ts';
import { type OrderTicket, type TicketPreview, ticketLabels } from '../rules/broker-ticket.ts';
import type { Side } from '../rules/records.ts';
import { find } from './tabs.ts';

const ME = '/marketplace/api/xchg/me/';
const AGAIN_AFTER = [500, 2000, 4000];
const ids = requestIds();
/** What the dialog shows and sends, also while another press still waits for its answer. */
let side: Side = 'buy';
let symbol = '';
/** Only the ticket that was asked for last is shown. */
let asked = 0;

/** Fails in the server's words, else in ours. What has a key is asked again when its answer is lost: it may have been done. */
async function ask<Answer>(path: string, otherwise: string, body?: object, key?: string): Promise<Answer> {
  const headers = { Accept: 'application/json', 'Content-Type': 'application/json', ...(key && { 'Idempotency-Key': key }) };
  const once = () =>
    askServer<Answer>(ME + path, {
      otherwise,
      headers,
      credentials: 'same-origin',
      cache: 'no-store',
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    });
  try {
    return await (key ? busy(() => retry(once, { waits: AGAIN_AFTER })) : once());
  } catch (failure) {
    throw failure instanceof ApiError ? failure : new Error(otherwise);
  }
}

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
  const mine = asked;
  const dialog = find<HTMLDialogElement>('#exTicketDialog');
  let preview: TicketPreview | undefined;
  let failed = '';
  try {
    preview = await ask<TicketPreview>(`tickets/preview?security=${encodeURIComponent(security)}`, 'The exchange is not available');
  } catch (failure) {
    if (mine !== asked) return;
    if (failure instanceof ApiError && [401, 403].includes(failure.status)) {
      location.assign('/register#register');
      return;
    }
    failed = (failure as Error).message;
  }
  if (mine !== asked) return;
  side = wantedSide;
  symbol = security;
  fill(preview);
  say(failed, true);
  if (!dialog.open) {
    dialog.show();
    window.zuntWindowFrame?.attach(dialog);
  }
  if (preview?.securitiesAccount) find('#exTicketQty').focus();
}

async function activate(): Promise<void> {
  const mine = asked;
  try {
    await ask('securities', 'The securities account could not be activated', {});
    if (mine === asked) await openTicket(side, symbol);
  } catch (failure) {
    if (mine === asked) say((failure as Error).message, true);
  }
}

async function send(): Promise<void> {
  const [quantity, price] = [find<HTMLInputElement>('#exTicketQty'), find<HTMLInputElement>('#exTicketPrice')];
  const button = find<HTMLButtonElement>('#exTicketSubmit');
  const ticket = { symbol, side, qty: quantity.value, price: price.value };
  const mine = asked;
  button.disabled = true;
  try {
    const answer = await ask<{ ticket: OrderTicket }>('tickets', 'The ticket could not be sent', ticket, ids.of(ticket));
    ids.taken(ticket);
    if (quantity.value === ticket.qty && mine === asked) quantity.value = '';
    say(`Order ticket ${answer.ticket.no} sent to the broker.`);
  } catch (failure) {
    say((failure as Error).message, true);
  } finally {
    button.disabled = false;
  }
}

export function startTickets(): void {
  const dialog = find<HTMLDialogElement>('#exTicketDialog');
  typePoints(dialog);
  find('#exTicketActivate').addEventListener('click', () => void activate());
  find('#exTicketClose').addEventListener('click', () => dialog.close());
  find('#exTicketForm').addEventListener('submit', (event) => {
    event.preventDefault();
    if (!find<HTMLButtonElement>('#exTicketSubmit').disabled && !find('#exTicketSubmit').hidden) void send();
  });
  dialog.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    dialog.close();
  });
}
