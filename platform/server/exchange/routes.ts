// The exchange: its public market, a member's account, the listing data bank, and its administration.
import type { OrderTicket, TicketPreview } from '#exchange/rules/broker-ticket.ts';
import type { HouseBook } from '#exchange/rules/house-records.ts';
import type {
  ExchangeAdminView,
  InstrumentFeed,
  MarketPageConfig,
  MarketsAnswer,
  OrderAnswer,
  XchgMember,
} from '#exchange/rules/records.ts';
import { everyNowAndThen } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import { forGuests } from '../base/people/access.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { App, Asked, Platform, Subsystem } from '../base/platform.ts';
import { anything, flag, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { answeredBefore, once } from '../base/requests/once.ts';
import { servicesOf } from '../base/services.ts';
import { page } from '../base/site/pages.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { actionTables, issueUnits, payDividend } from './actions.ts';
import { addCounsel, adminView, removeCounsel, setTrading } from './administration.ts';
import { CUSTODY, custodyTables, receivedFromCustody } from './custody.ts';
import { debtColumn, payDebt } from './debt-payments.ts';
import { bankingBookOf, feedOf } from './feed.ts';
import { allocate, bookCorrection, defineSecurity, houseBook, neededReference } from './house.ts';
import { listingRoutes } from './listing-routes.ts';
import { listingTables } from './listings.ts';
import { ME, memberOf, openSecuritiesAccount, pay, paymentTables, registeredOnly, securitiesAccountOf } from './members.ts';
import { cancelOrder, orderChanges, orderTables, ownOffers, placeOrder } from './orders.ts';
import { valuePledges } from './pledges.ts';
import { priceBoardRoutes } from './price-board.ts';
import { companyColumn, DEBT_KINDS, dayOf, KINDS, marketEntries, securityTables } from './securities.ts';
import { seedExchange } from './seed.ts';
import { LISTING_SETTINGS } from './templates.ts';
import {
  allTickets,
  executeTicket,
  findTicketOrders,
  previewTicket,
  rejectTicket,
  sendTicket,
  ticketOrders,
  ticketTables,
  withdrawTicket,
} from './tickets.ts';
import { exampleTraders } from './traders.ts';
import { keptAtExchange, leaveExchange, walletTables } from './wallets.ts';
import { WORLD } from './world.ts';

const STAFF = '/admin/api/xchg';

function marketRoutes(app: App, platform: Platform, traders: ReturnType<typeof exampleTraders>): void {
  const { database, settings } = platform;

  app.get('/exchange/market', forGuests, (asked) => {
    const config: MarketPageConfig = {
      signedIn: !!signedIn(asked, platform, 'member'),
      symbol: asked.req.query('symbol')?.slice(0, 40) ?? '',
      banking: settings.bankTrades,
      debtKinds: DEBT_KINDS,
      kinds: KINDS,
      listing: LISTING_SETTINGS,
      world: WORLD,
    };
    const [worldMarkets = '', ...frames] = settings.worldMarkets;
    const outside = [worldMarkets, ...frames].filter((address) => address.startsWith('https://')).map((address) => new URL(address).origin);
    return page(asked, platform, 'exchange', {
      words: { worldMarkets },
      outside: [...new Set(outside)],
      part: `<script type="application/json" id="xcConfig">${JSON.stringify(config).replaceAll('<', '\\u003c')}</script>`,
    });
  });

  // Orders for what the bank trades are finished there, each in a window of its own that begins with the draft.
  app.get('/exchange/trade', (asked) => {
    const given = new URL(asked.req.url).searchParams;
    given.set('tile', 'portfolio');
    return asked.redirect(`/marketplace/hall/holvant/bank?${given}`);
  });

  priceBoardRoutes(app, platform);

  /** Everybody who watches gets the same, and nothing while it is as they have it. */
  const forAll = (asked: Asked, name: string, read: () => object): Promise<Response> => {
    const headers = { 'Content-Type': 'application/json', 'Cache-Control': 'no-cache' };
    return answerUnlessKept(
      asked,
      kept(database, name, () => new TextEncoder().encode(JSON.stringify(read()))),
      headers,
    );
  };
  app.get('/api/xchg/markets', forGuests, (asked) => {
    traders.lookedAt();
    return forAll(asked, 'markets', (): MarketsAnswer => ({ markets: marketEntries(database) }));
  });
  app.get('/api/xchg/markets/:symbol', forGuests, (asked) => {
    const symbol = asked.req.param('symbol');
    // Interest grows from day to day.
    const answer = forAll(asked, `market ${symbol} ${dayOf(Date.now())}`, (): InstrumentFeed => feedOf(database, symbol));
    // It is listed here, or there would be no answer.
    traders.lookedAt(symbol);
    return answer;
  });
  app.get('/api/xchg/banking/:symbol', forGuests, (asked) => {
    const symbol = asked.req.param('symbol');
    return forAll(asked, `bank's market ${symbol}`, () => bankingBookOf(database, symbol));
  });
}

function memberRoutes(app: App, platform: Platform, broker: { lookedAt(): void }): void {
  const { database } = platform;
  const answer = (asked: Asked): Response => asked.json(memberOf(asked, platform) satisfies XchgMember);
  /** What is asked for again, because its answer was lost, comes under the same key. */
  const keyOf = (asked: Asked): string => asked.req.header('Idempotency-Key')?.slice(0, 100) ?? '';

  app.get(ME, answer);
  app.use(`${ME}/*`, registeredOnly(platform));

  app.post(`${ME}/orders`, async (asked) => {
    const wish = await readFields(asked, {
      symbol: text,
      side: oneOf('buy', 'sell'),
      type: oneOf('limit', 'market'),
      price: text,
      qty: text,
    });
    const owner = asked.get('person').id;
    const outcome = once(asked, platform, keyOf(asked), () => {
      openSecuritiesAccount(database, owner);
      const { no: _, ...outcome } = placeOrder(database, owner, wish);
      return outcome;
    });
    return asked.json({ ...memberOf(asked, platform), ...outcome } satisfies OrderAnswer);
  });
  app.post(`${ME}/orders/:no/cancel`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    once(asked, platform, requestId, () => cancelOrder(database, asked.get('person').id, asked.req.param('no')));
    return answer(asked);
  });

  for (const [path, way] of [
    ['deposits', 'in'],
    ['withdrawals', 'out'],
  ] as const) {
    app.post(`${ME}/${path}`, async (asked) => {
      const { requestId, ...wish } = await readFields(asked, { account: text, amount: text, requestId: text });
      const owner = asked.get('person').id;
      once(asked, platform, requestId, () => {
        openSecuritiesAccount(database, owner);
        pay(database, owner, way, wish);
      });
      // What the owner's own debt has waited for may be covered now.
      if (way === 'in') payDebt(database);
      return answer(asked);
    });
  }
  app.post(`${ME}/securities`, (asked) => {
    openSecuritiesAccount(database, asked.get('person').id);
    return asked.json(memberOf(asked, platform) satisfies XchgMember, 201);
  });

  app.get(`${ME}/tickets/preview`, (asked) => {
    const account = securitiesAccountOf(database, asked.get('person').id);
    return asked.json(previewTicket(database, asked.req.query('security') ?? '', account) satisfies TicketPreview);
  });
  app.post(`${ME}/tickets`, async (asked) => {
    const { requestId, ...wish } = await readFields(asked, {
      symbol: text,
      side: oneOf('buy', 'sell'),
      qty: text,
      price: text,
      requestId: text,
    });
    const { id } = asked.get('person');
    const ticket = once(asked, platform, requestId || keyOf(asked), () =>
      sendTicket(database, id, securitiesAccountOf(database, id), wish),
    );
    broker.lookedAt();
    return asked.json({ ...memberOf(asked, platform), ticket } satisfies XchgMember & { ticket: OrderTicket }, 201);
  });
  app.post(`${ME}/tickets/:id/withdraw`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    once(asked, platform, requestId, () => void withdrawTicket(database, asked.get('person').id, asked.req.param('id')));
    return answer(asked);
  });

  app.post(`${ME}/listings/:symbol/dividend`, async (asked) => {
    const { perUnit } = await readFields(asked, { perUnit: text });
    once(asked, platform, keyOf(asked), () => payDividend(database, asked.get('person').id, asked.req.param('symbol'), perUnit));
    return answer(asked);
  });
  app.post(`${ME}/listings/:symbol/issue`, async (asked) => {
    const { qty } = await readFields(asked, { qty: text });
    once(asked, platform, keyOf(asked), () => issueUnits(database, asked.get('person').id, asked.req.param('symbol'), qty));
    return answer(asked);
  });
}

function administrationRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const answer = (asked: Asked, listed?: string): Response => {
    const view = adminView(database);
    const house = houseBook(database, listed);
    const instruments = view.instruments.map((one, place) => ({ ...one, ...house.instruments[place]! }));
    const answered = answeredBefore(database, asked.get('person').id, `${STAFF}/`);
    const coins = servicesOf(database).cryptoHouse?.();
    return asked.json({ ...view, ...house, ...coins, instruments, answered } satisfies ExchangeAdminView & HouseBook);
  };

  app.get(STAFF, (asked) => answer(asked));
  // What trades and what is to trade stand on one page.
  for (const address of ['/admin/securities-repository', '/admin/exchange/databank'])
    app.get(address, (asked) => asked.redirect('/exchange/market?tab=admin'));
  for (const [path, status] of [
    ['halt', 'halted'],
    ['resume', 'listed'],
  ] as const) {
    app.post(`${STAFF}/listings/:symbol/${path}`, (asked) => {
      setTrading(database, asked.req.param('symbol'), status);
      return answer(asked);
    });
  }
  app.get(`${STAFF}/tickets`, (asked) => asked.json({ tickets: allTickets(database) }));
  app.post(`${STAFF}/tickets/:id/execute`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    once(asked, platform, requestId, () => void executeTicket(database, asked.req.param('id')));
    return answer(asked);
  });
  app.post(`${STAFF}/tickets/:id/reject`, async (asked) => {
    const { reason, requestId } = await readFields(asked, { reason: textUpTo(200), requestId: text });
    once(asked, platform, requestId, () => void rejectTicket(database, asked.req.param('id'), reason));
    return answer(asked);
  });
  app.post(`${STAFF}/house`, async (asked) => {
    const { listing, offer, requestId } = await readFields(asked, { listing: anything, offer: flag, requestId: text });
    const sheet = listing && typeof listing === 'object' ? (listing as Record<string, unknown>) : {};
    const typed = Object.fromEntries(Object.entries(sheet).filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
    return answer(
      asked,
      once(asked, platform, requestId, () => defineSecurity(database, typed, offer)),
    );
  });
  app.post(`${STAFF}/custody/allocate`, async (asked) => {
    const { requestId, ...wish } = await readFields(asked, { symbol: text, email: textUpTo(254), qty: text, back: flag, requestId: text });
    once(asked, platform, requestId, () => allocate(database, wish));
    return answer(asked);
  });
  const reference = textUpTo(160);
  app.post(`${STAFF}/custody/reconcile`, async (asked) => {
    const { requestId, ...wish } = await readFields(asked, { symbol: text, source: text, snapshot: text, reference, requestId: text });
    once(asked, platform, requestId, () => bookCorrection(database, wish));
    return answer(asked);
  });
  app.post(`${STAFF}/custody/company/:id/book`, async (asked) => {
    const { requestId, ...wish } = await readFields(asked, { snapshot: text, reference, requestId: text });
    once(asked, platform, requestId, () =>
      servicesOf(database).corporateRegister!.book(asked.req.param('id'), wish.snapshot, neededReference(wish.reference)),
    );
    return answer(asked);
  });

  app.post(`${STAFF}/counsel`, async (asked) => {
    const { email } = await readFields(asked, { email: textUpTo(254) });
    addCounsel(database, email);
    return answer(asked);
  });
  app.post(`${STAFF}/counsel/:person/remove`, (asked) => {
    removeCounsel(database, asked.req.param('person'));
    return answer(asked);
  });
}

export const exchange: Subsystem = {
  name: 'exchange',
  tables: [
    securityTables + walletTables + orderTables + actionTables + paymentTables + listingTables,
    ticketTables,
    custodyTables,
    companyColumn,
    debtColumn,
    ownOffers,
    orderChanges,
    receivedFromCustody,
    ticketOrders,
  ],
  routes(app, platform) {
    valuePledges(platform.database);
    findTicketOrders(platform.database);
    whenSomebodyGoes(platform.database, {
      owes: (person) => keptAtExchange(platform.database, person),
      goes: (person) => leaveExchange(platform.database, person, CUSTODY),
    });
    everyNowAndThen(platform.database, 60_000, 'What debt pays', () => payDebt(platform.database));
    const traders = exampleTraders(platform);
    marketRoutes(app, platform, traders);
    memberRoutes(app, platform, traders);
    listingRoutes(app, platform);
    administrationRoutes(app, platform);
  },
  seed: seedExchange,
};
