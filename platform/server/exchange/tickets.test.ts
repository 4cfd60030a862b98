import { expect, test } from 'vitest';
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import { testPlatform } from '../platform.fixture.ts';
import { findTicketOrders, workTickets } from './tickets.ts';

const { platform, visitor, signedIn } = testPlatform();
const TICKETS = '/marketplace/api/xchg/me/tickets';
const DESK = '/admin/api/xchg/tickets';

test('a ticket waits for the broker, who takes it to the market once', async () => {
  const anna = await signedIn('member@zunt.example');
  const jonas = await signedIn('second@zunt.example');
  const pavel = await signedIn('admin@zunt.example');
  const own = async (): Promise<OrderTicket[]> => (await anna.get('/marketplace/api/xchg/me')).body.tickets;

  expect((await anna.get(`${TICKETS}/preview?security=QCH31`)).body).toMatchObject({
    isin: 'ZZ0005125315',
    quotedIn: 'percent',
    currency: 'USD',
    nominal: '100000',
    securitiesAccount: expect.stringMatching(/^S-/),
  });
  expect(await visitor().get(`${TICKETS}/preview?security=QCH31`)).toMatchObject({ status: 401 });

  const wish = { symbol: 'VELA29', side: 'sell', qty: '2', price: '' };
  expect(await anna.post(TICKETS, { ...wish, qty: 'two' })).toMatchObject({ status: 400 });
  const key = { 'Idempotency-Key': 'one' };
  const [first, again] = [await anna.post(TICKETS, wish, key), await anna.post(TICKETS, wish, key)];
  expect([first.status, again.body.ticket.no]).toEqual([201, first.body.ticket.no]);
  const { id } = first.body.ticket;
  expect(await jonas.post(`${TICKETS}/${id}/withdraw`)).toMatchObject({ status: 404 });
  expect(await anna.post(`${DESK}/${id}/execute`)).toMatchObject({ status: 401 });
  expect((await pavel.post(`${DESK}/${id}/execute`)).body.tickets[0]).toMatchObject({
    status: 'executed',
    order: { status: 'filled', filled: '2' },
  });
  expect(await pavel.post(`${DESK}/${id}/execute`)).toMatchObject({ status: 409 });
  expect(await anna.post(`${TICKETS}/${id}/withdraw`)).toMatchObject({ status: 409 });

  // A ticket shows what its order has become since, also one that was executed before it kept the order's number.
  const waiting = (await anna.post(TICKETS, { ...wish, qty: '1', price: '900' })).body.ticket.id;
  await pavel.post(`${DESK}/${waiting}/execute`);
  expect((await own())[0]!.order).toMatchObject({ status: 'open', remaining: '1' });
  const [order] = (await anna.get('/marketplace/api/xchg/me')).body.wallet.open;
  platform.database.exec('update exchange_tickets set order_no = null');
  findTicketOrders(platform.database);
  await anna.post(`/marketplace/api/xchg/me/orders/${order.id}/cancel`);
  expect((await own()).map((ticket) => ticket.order!.status)).toEqual(['cancelled', 'filled']);

  // What the market refuses comes back with its words.
  await anna.post(TICKETS, { ...wish, qty: '5000' });
  workTickets(platform.database);
  expect((await own())[0]).toMatchObject({ status: 'sent' });
  workTickets(platform.database, Date.now() + 61_000);
  expect(await own()).toMatchObject([{ status: 'rejected', reason: 'Only 4 VELA29 are free to sell' }, {}, {}]);
});
