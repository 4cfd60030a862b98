// Orders that members hand to the broker. The broker takes them to the market, or says why not.
import type { OrderTicket, TicketPreview } from '#exchange/rules/broker-ticket.ts';
import { decimal, decimalText, PRICE_PLACES } from '#exchange/rules/decimal.ts';
import type { OrderOutcome, Side } from '#exchange/rules/records.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { placeOrder, quantityWanted } from './orders.ts';
import { assetClass, isDebt, PRICE_UNIT, securityOf, shortNameOf } from './securities.ts';
import { typedFigure } from './typed.ts';

export const ticketTables = `
  create table exchange_tickets (
    no integer primary key autoincrement, owner text not null, account text not null, side text not null,
    symbol text not null references exchange_securities, qty text not null, price text not null, status text not null default 'sent',
    reason text not null default '', outcome text, at integer not null);
  create index exchange_tickets_of_owner on exchange_tickets (owner, no);
  create index exchange_tickets_sent on exchange_tickets (no) where status = 'sent';`;

/** The order that a ticket became. */
export const ticketOrders = 'alter table exchange_tickets add column order_no integer;';

/** Tickets of earlier releases did not keep it: it is the first such order after them that no other ticket has. */
export function findTicketOrders(database: Database): void {
  inOneStep(database, () => {
    const old = "select * from exchange_tickets where status = 'executed' and order_no is null order by no";
    for (const { no, owner, symbol, side, qty, price, at } of rows<TicketRow>(database, old)) {
      run(
        database,
        `update exchange_tickets set order_no = (
           select no from exchange_orders where owner = ? and symbol = ? and side = ? and units = ? and price is ? and at >= ?
             and no not in (select order_no from exchange_tickets where order_no is not null) order by no limit 1) where no = ?`,
        ...[owner, symbol, side, qty, price ? Number(decimal(price) / PRICE_UNIT) : null, at, no],
      );
    }
  });
}

interface TicketRow {
  no: number;
  owner: string;
  account: string;
  side: Side;
  symbol: string;
  qty: string;
  price: string;
  status: OrderTicket['status'];
  reason: string;
  outcome: string | null;
  order_no: number | null;
  at: number;
}
const SHOWN = 100;

/** What an order has become by now. */
function orderNow(database: Database, no: number | null): OrderTicket['order'] {
  const found =
    no === null
      ? undefined
      : row<{ status: string; units: string; remaining: string; reason: string }>(
          database,
          'select status, units, remaining, reason from exchange_orders where no = ?',
          no,
        );
  if (!found) return undefined;
  const { units, status, reason, ...rest } = found;
  const filled = decimalText(decimal(units) - decimal(rest.remaining));
  return { ...rest, status, filled, reason: reason || (status === 'cancelled' ? 'cancelled' : '') };
}

function ticketOf(database: Database, { no, owner, outcome, order_no, at, ...ticket }: TicketRow): OrderTicket {
  const { kind, currency, terms } = securityOf(database, ticket.symbol);
  const first = outcome ? (JSON.parse(outcome) as OrderOutcome) : undefined;
  const order =
    orderNow(database, order_no) ?? (first && { ...first, remaining: decimalText(decimal(ticket.qty) - decimal(String(first.filled))) });
  return {
    id: String(no),
    no: `T-${10_000 + no}`,
    ...ticket,
    isin: terms.isin ?? '',
    shortName: shortNameOf(terms),
    currency,
    assetClass: assetClass(kind),
    at: new Date(at).toISOString(),
    ...(order && { order }),
  };
}

export const ticketsOf = (database: Database, owner: string): OrderTicket[] =>
  rows<TicketRow>(database, 'select * from exchange_tickets where owner = ? order by no desc limit ?', owner, SHOWN).map((found) =>
    ticketOf(database, found),
  );

/** For the broker: what waits comes first. */
export const allTickets = (database: Database): OrderTicket[] =>
  rows<TicketRow>(database, `select * from exchange_tickets order by status <> 'sent', no desc limit ?`, SHOWN).map((found) => ({
    ...ticketOf(database, found),
    member: personById(database, found.owner)?.name ?? '',
  }));

export function previewTicket(database: Database, symbol: string, account: string): TicketPreview {
  const { kind, currency, terms } = securityOf(database, symbol);
  return {
    isin: terms.isin ?? '',
    symbol,
    shortName: shortNameOf(terms),
    account,
    quotedIn: isDebt(kind) ? 'percent' : '',
    currency,
    nominal: isDebt(kind) ? decimalText(decimal(terms.nominal ?? '0') * 100n) : '',
    securitiesAccount: account,
  };
}

interface TicketWish {
  symbol: string;
  side: Side;
  qty: string;
  price: string;
}

export function sendTicket(database: Database, owner: string, account: string, wish: TicketWish, at = Date.now()): OrderTicket {
  if (!account) refuse(409, 'Activate your securities account first');
  const security = securityOf(database, wish.symbol);
  const qty = typedFigure(wish.qty, { places: security.decimals, wanted: quantityWanted(security), field: 'qty' });
  const price = wish.price.trim()
    ? typedFigure(wish.price, { places: PRICE_PLACES, wanted: 'Enter a limit such as 101.20, or leave it empty', field: 'price' })
    : undefined;
  const made = row<TicketRow>(
    database,
    'insert into exchange_tickets (owner, account, side, symbol, qty, price, at) values (?, ?, ?, ?, ?, ?, ?) returning *',
    owner,
    account,
    wish.side,
    wish.symbol,
    decimalText(qty),
    price === undefined ? '' : decimalText(price, 2),
    at,
  )!;
  return ticketOf(database, made);
}

function waitingTicket(database: Database, no: string): TicketRow {
  const found = row<TicketRow>(database, 'select * from exchange_tickets where no = ?', no) ?? refuse(404, 'This ticket is not there');
  if (found.status !== 'sent') refuse(409, `This ticket has been ${found.status} meanwhile`);
  return found;
}

const end = (database: Database, no: number, status: OrderTicket['status'], reason = '', outcome?: OrderOutcome): void =>
  void run(
    database,
    'update exchange_tickets set status = ?, reason = ?, outcome = ? where no = ?',
    status,
    reason,
    outcome ? JSON.stringify(outcome) : null,
    no,
  );

export function withdrawTicket(database: Database, owner: string, id: string): void {
  if (!row(database, 'select 1 from exchange_tickets where no = ? and owner = ?', id, owner)) refuse(404, 'This ticket is not there');
  end(database, waitingTicket(database, id).no, 'withdrawn');
}

export const rejectTicket = (database: Database, id: string, reason: string): void =>
  end(database, waitingTicket(database, id).no, 'rejected', reason);

/** Takes it to the market as the member's own order. What the market refuses stays with the broker. */
export function executeTicket(database: Database, id: string): void {
  inOneStep(database, () => {
    const { no, owner, symbol, side, price, qty } = waitingTicket(database, id);
    const { no: order, ...outcome } = placeOrder(database, owner, { symbol, side, type: price ? 'limit' : 'market', price, qty });
    end(database, no, 'executed', '', outcome);
    run(database, 'update exchange_tickets set order_no = ? where no = ?', order, no);
  });
}

/** How long a ticket can be withdrawn before the example broker comes to it. */
const BROKER_MS = 60_000;

/** Nobody sits at the example broker's desk: tickets are worked by themselves, in the order in which they came. */
export function workTickets(database: Database, now = Date.now()): void {
  for (const { no } of rows<{ no: number }>(
    database,
    `select no from exchange_tickets where status = 'sent' and at <= ? order by no`,
    now - BROKER_MS,
  )) {
    try {
      executeTicket(database, String(no));
    } catch (failure) {
      rejectTicket(database, String(no), (failure as Error).message);
    }
  }
}
