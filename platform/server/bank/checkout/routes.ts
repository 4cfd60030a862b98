// The administration of the platform's checkout: its own till, its services, the wallets that receive, and buyers who wait for a review.
import {
  CHECKOUT_SERVICES,
  type CheckoutIpRequest,
  type CheckoutService,
  type CryptoReceivingConfig,
  type PosTower,
  type ReceivingCurrency,
} from '#bank/rules/pos-tower.ts';
import { type Database, inOneStep, row, run } from '../../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../../base/files/kept-files.ts';
import { forGuests } from '../../base/people/access.ts';
import { asksAsAdministrator, signedIn } from '../../base/people/sessions.ts';
import type { Asked, Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { flag, oneOf, optional, readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { examplePdf } from '../../mail/examples/pdf.ts';
import { terminalPayments } from '../pos/terminals.ts';

const TOWER = 'Tower 02';
const NETWORKS = ['Ethereum', 'Polygon', 'Solana', 'Bitcoin', 'Stellar', 'Tron'];
const CATALOGUE = [
  ['BTC', 'Bitcoin'],
  ['ETH', 'Ether'],
  ['USDT', 'Tether'],
  ['SOL', 'Solana'],
  ['XRP', 'XRP'],
  ['ADA', 'Cardano'],
  ['TRX', 'Tron'],
  ['DOT', 'Polkadot'],
  ['LTC', 'Litecoin'],
  ['XLM', 'Stellar'],
  ['LINK', 'Chainlink'],
  ['AVAX', 'Avalanche'],
].map(([symbol, name]) => ({ symbol: symbol!, name: name! }));
const MOST_CURRENCIES = 53;

interface Registration extends CheckoutIpRequest {
  documents: { name: string; digest: string }[];
}

interface Settings {
  open: boolean;
  services: Record<CheckoutService, boolean>;
  currencies: ReceivingCurrency[];
  requests: Registration[];
}

const FILES = 'checkout';

const FIRST: Settings = {
  open: true,
  services: { stripe: true, wire: true, ip: false, crypto: false },
  currencies: ['ZG', 'EURC', 'USDC'].map((symbol) => ({ symbol, enabled: false, routes: [] })),
  requests: [],
};

const kept = (database: Database): Settings => {
  const found = row<{ settings: string }>(database, 'select settings from checkout_settings');
  return found ? (JSON.parse(found.settings) as Settings) : structuredClone(FIRST);
};

/** Changes them as they are now, so that two administrators lose nothing to each other. */
function change(database: Database, work: (settings: Settings) => unknown): Settings {
  return inOneStep(database, () => {
    const settings = kept(database);
    work(settings);
    run(database, 'insert or replace into checkout_settings values (1, ?)', JSON.stringify(settings));
    return settings;
  });
}

function requireAdmin(asked: Asked): void {
  if (!asked.get('person').isAdmin || !asksAsAdministrator(asked)) refuse(403, "Only the administrator sees the tower's POS.");
}

export const checkout: Subsystem = {
  name: 'checkout',
  tables: ['create table checkout_settings (id integer primary key check (id = 1), settings text not null);'],
  routes(app, platform) {
    const { database, settings } = platform;
    app.get('/dezezir/checkout/pos', (asked) => {
      requireAdmin(asked);
      const { open, services } = kept(database);
      const payments = terminalPayments(database).map((payment) => ({ tower: TOWER, ...payment }));
      return asked.json({ tower: TOWER, open, canManageCheckout: true, services, payments } satisfies PosTower);
    });
    app.post('/dezezir/checkout/pos', async (asked) => {
      requireAdmin(asked);
      const { open } = await readFields(asked, { open: flag });
      return asked.json({ open: change(database, (settings) => Object.assign(settings, { open })).open });
    });
    app.post('/dezezir/checkout/services', async (asked) => {
      requireAdmin(asked);
      const { service, open } = await readFields(asked, { service: oneOf(...CHECKOUT_SERVICES), open: flag });
      if (service === 'stripe') refuse(409, 'Card payments are always active.');
      const { services } = change(database, (settings) => Object.assign(settings.services, { [service]: open }));
      return asked.json({ services });
    });

    app.get('/dezezir/checkout/crypto/receiving/admin', (asked) => {
      requireAdmin(asked);
      const answer: CryptoReceivingConfig = { currencies: kept(database).currencies, catalogue: CATALOGUE, networks: NETWORKS };
      return asked.json(answer);
    });
    app.post('/dezezir/checkout/crypto/receiving/admin', async (asked) => {
      requireAdmin(asked);
      const { symbol, network, address, enabled, seen } = await readFields(asked, {
        symbol: textUpTo(12),
        network: text,
        address: textUpTo(128),
        enabled: flag,
        seen: optional(text),
      });
      if (enabled && !(NETWORKS.includes(network) && address.trim())) refuse(400, 'Select a blockchain and enter the receiving address.');
      const { currencies } = change(database, (settings) => {
        const known = settings.currencies.find((one) => one.symbol === symbol);
        if (!known && !(enabled && CATALOGUE.some((one) => one.symbol === symbol)))
          refuse(400, 'Select a payment currency from the top 50.');
        if (!known && settings.currencies.length >= MOST_CURRENCIES) refuse(409, 'No further currency can be added.');
        const there = known?.routes.find((route) => route.network === network)?.address ?? '';
        // Sent again after a lost answer, it stands there already.
        if (enabled && seen !== undefined && ![seen, address.trim()].includes(there))
          refuse(409, `Somebody else has changed this wallet meanwhile, to ${there}. Save again only if yours is to take its place.`);
        const currency = known ?? { symbol, enabled, routes: [] };
        if (!known) settings.currencies.push(currency);
        currency.enabled = enabled;
        if (enabled)
          currency.routes = [
            ...currency.routes.filter((route) => route.network !== network),
            { network, address: address.trim(), enabled },
          ];
      });
      return asked.json({ currencies });
    });

    app.get('/dezezir/checkout/ip/requests', (asked) => {
      requireAdmin(asked);
      const requests = kept(database).requests.map((one) => ({ ...one, documents: one.documents.map(({ name }) => ({ name })) }));
      return asked.json({ requests });
    });
    // A link names no session, and the member's in this browser may be somebody else's.
    app.get('/dezezir/checkout/ip/document/:id/:place', forGuests, (asked) => {
      const { id, place } = asked.req.param();
      const found =
        signedIn(asked, platform, 'admin')?.isAdmin && kept(database).requests.find((one) => one.id === id)?.documents[Number(place) - 1];
      if (!found) return refuse(404, 'This document is no longer here.');
      return answerFile(asked, keptFile(settings, FILES, found.digest), { ...found, type: 'application/pdf' });
    });
    app.post('/dezezir/checkout/ip/requests/:id/reject', (asked) => {
      requireAdmin(asked);
      const status = 'rejected';
      change(database, ({ requests }) => {
        const found = requests.find(({ id }) => id === asked.req.param('id')) ?? refuse(404, 'This registration is no longer here.');
        if (![undefined, 'admin-review', status].includes(found.status)) refuse(409, 'This registration was decided already.');
        found.status = status;
      });
      return asked.json({ status });
    });
  },
  /** A buyer who waits for a review. */
  seed({ database, settings }) {
    const lines = ['Order to Berg & Partner Bank, Vienna', 'Pay EUR 80.00 for two harbour lamps', 'Reference IP-2026-0114'];
    const texts = lines.map((text, at) => ({ x: 56, y: 160 + at * 20, text, size: 11 }));
    const digest = keepBytes(settings, FILES, examplePdf({ texts }));
    change(database, ({ requests }) =>
      requests.push({
        ...{ id: 'example', at: new Date(Date.now() - 86_400_000).toISOString(), reference: 'IP-2026-0114', orderId: '2026-0087' },
        ...{ contactName: 'Marta Keller', contactEmail: 'third@zunt.example', amount: '80.00', currency: 'EUR' },
        ...{ bankName: 'Berg & Partner Bank', ip: '203.0.113.24', authorized: 'Signed payment order' },
        items: [{ productSlug: 'harbour-lamp', productName: 'Harbour lamp', quantity: 2 }],
        documents: [{ name: 'Payment order.pdf', digest }],
      }),
    );
  },
};
