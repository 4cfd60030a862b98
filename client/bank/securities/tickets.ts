// Order tickets: what a member handed to the broker, and what became of it.
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { folded } from '../parts.ts';
import { grouped } from '../rules/securities.ts';
import { recordRow, table } from '../table.ts';
import { emptiedAt, houseAct, portfolioAct } from './exchange.ts';

const TICKET_STATE: Record<string, string> = {
  sent: 'With the broker',
  executed: 'Executed',
  rejected: 'Rejected',
  withdrawn: 'Withdrawn',
};

function filledWords({ status, filled, reason }: NonNullable<OrderTicket['order']>): string {
  const words = status === 'filled' ? 'filled' : status === 'open' ? `${filled} filled, the rest in the book` : `${filled} filled`;
  return [words, reason].filter(Boolean).join(' · ');
}

const ticketState = ({ status, order, reason }: OrderTicket): string =>
  [TICKET_STATE[status] ?? status, status === 'executed' && order && filledWords(order), reason].filter(Boolean).join(' · ');

const press = (label: string, work: () => unknown): HTMLElement =>
  h('button', { class: 'text-button', type: 'button', onclick: () => void work() }, label);

export function ticketsTable(tickets: readonly OrderTicket[]): HTMLElement[] {
  if (tickets.length === 0) return [];
  const withdraw = ({ id, no }: OrderTicket): HTMLElement =>
    press('Withdraw', () => portfolioAct(`me/tickets/${encodeURIComponent(id)}/withdraw`, {}, () => `${no} withdrawn.`));
  const tableOf = (some: readonly OrderTicket[]): HTMLElement =>
    table(
      COLUMNS.filter((name) => name !== 'Member'),
      some.map((ticket) => recordRow(ticket.id, [ticket.no, ...cellsOf(ticket), ticket.status === 'sent' ? withdraw(ticket) : ''])),
    );
  const isNear = ({ status }: OrderTicket, place: number): boolean => status === 'sent' || place < RECENT;
  const older = tickets.filter((ticket, place) => !isNear(ticket, place));
  return [
    h('h2', {}, 'ORDER TICKETS'),
    tableOf(tickets.filter(isNear)),
    ...(older.length ? [folded('older tickets', [`Older tickets · ${older.length}`], tableOf(older))] : []),
  ];
}

/** What is over needs no room for ever: on a phone the order form stands below. */
const RECENT = 5;
const COLUMNS = ['Ticket', 'Member', 'Side', 'ISIN', 'Short description', 'Account', 'Qty.', 'Limit', 'State', ''];
const cellsOf = (ticket: OrderTicket): string[] => {
  const { side, isin, symbol, shortName, account, qty, price } = ticket;
  return [side.toUpperCase(), isin || symbol, shortName, account, grouped(String(qty)), price || 'Market', ticketState(ticket)];
};

/** Why a ticket is rejected, as it is being written. The next one has another reason. */
let reason = '';
function reasonGiven({ reason: given }: Record<string, unknown>): void {
  if (reason === given) reason = '';
}
emptiedAt.set('/reject', reasonGiven);
function reasonField() {
  const why = 'Reason for a rejection';
  const node = h('input', { class: 'input sec-reason', maxlength: 200, placeholder: why, 'aria-label': why, autocomplete: 'off' });
  node.addEventListener('input', () => {
    reason = node.value;
  });
  const show = (): void => {
    if (node.value !== reason) node.value = reason;
  };
  return { node, show };
}

/** For the bank's staff: every member's tickets, and what the broker decides on them. */
export function brokerDesk(tickets: readonly OrderTicket[]): HTMLElement[] {
  const heading = h('h2', {}, 'BROKER DESK');
  if (tickets.length === 0) return [heading, h('p', { class: 'state' }, 'No order ticket yet.')];
  const decisions = ({ id, no }: OrderTicket): HTMLElement => {
    const path = `tickets/${encodeURIComponent(id)}`;
    return h(
      'span',
      { class: 'sec-decisions' },
      press('Execute', () => houseAct(`${path}/execute`, {}, () => `${no} executed.`)),
      press('Reject', () => {
        const body = { reason };
        return houseAct(`${path}/reject`, body, () => {
          reasonGiven(body);
          return `${no} rejected.`;
        });
      }),
    );
  };
  return [
    heading,
    lasting('reason', [], reasonField),
    table(
      COLUMNS,
      tickets.map((ticket) =>
        recordRow(ticket.id, [ticket.no, ticket.member ?? '', ...cellsOf(ticket), ticket.status === 'sent' ? decisions(ticket) : '']),
      ),
    ),
  ];
}
