// Order tickets: what a member handed to the broker, and what became of it.
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import { h } from '#ui/h.ts';
import { portfolioAct } from './exchange.ts';
import { row, table } from './table.ts';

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

export const ticketState = ({ status, order, reason }: OrderTicket): string =>
  [TICKET_STATE[status] ?? status, status === 'executed' && order && filledWords(order), reason].filter(Boolean).join(' · ');

export function ticketsTable(tickets: readonly OrderTicket[]): HTMLElement[] {
  if (tickets.length === 0) return [];
  const withdraw = ({ id, no }: OrderTicket): HTMLElement =>
    h(
      'button',
      {
        class: 'text-button',
        type: 'button',
        onclick: () => void portfolioAct(`me/tickets/${encodeURIComponent(id)}/withdraw`, {}, () => `${no} withdrawn.`),
      },
      'Withdraw',
    );
  return [
    h('h2', {}, 'ORDER TICKETS'),
    table(
      ['Ticket', 'Side', 'ISIN', 'Short description', 'Account', 'Qty.', 'Limit', 'State', ''],
      tickets.map((ticket) =>
        row([
          ticket.no,
          ticket.side.toUpperCase(),
          ticket.isin || ticket.symbol,
          ticket.shortName,
          ticket.account,
          ticket.qty,
          ticket.price || 'Market',
          ticketState(ticket),
          ticket.status === 'sent' ? withdraw(ticket) : '',
        ]),
      ),
    ),
  ];
}
