// Digital assets: members' accounts at the exchange, an example market, and an example chain.

import { createHash } from 'node:crypto';
import QRCode from 'qrcode';
import type {
  ActivationEntry,
  CatalogueAnswer,
  CatalogueAsset,
  CryptoAccountState,
  CryptoHouse,
  MarketBoard,
  MarketChart,
  OutgoingTransfer,
  ProviderAnswer,
  ReceivingAddress,
  StaffAccounts,
  WalletValues,
} from '#bank/rules/crypto-records.ts';
import { decimal } from '#exchange/rules/decimal.ts';
import { searchable } from '#page/rules/searchable.ts';
import { everyNowAndThen } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import { everybody, type Person, personById } from '../base/people/sessions.ts';
import type { App, Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, number, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { servicesOf } from '../base/services.ts';
import { isRegistered, registeredOnly, whoeverHas } from '../exchange/members.ts';
import { allSecurities, assetClass, marketEntries } from '../exchange/securities.ts';
import {
  accept,
  acceptanceTables,
  activate,
  activationEntries,
  activationTables,
  isAccepted,
  isHalted,
  openNetworks,
  setNetwork,
} from './activation.ts';
import {
  arrivalTables,
  chainTables,
  quoteTransfer,
  registerTransfer,
  sendTransfer,
  transferOf,
  transfersOf,
  underWayTables,
  workChain,
} from './chain.ts';
import { ASSETS, CURRENCIES, candlesOf, OWN_ASSETS, rateOf } from './markets.ts';
import { cryptoHouse, seedTreasury, treasuryTables } from './treasury.ts';
import {
  accountCode,
  accountCount,
  accountOf,
  activityOf,
  addCoins,
  addressOf,
  assignAddress,
  EVM,
  hasCoins,
  noteActivity,
  purchasesOf,
  receivingAddress,
  saveAsset,
  walletTables,
} from './wallets.ts';

const CRYPTO = '/marketplace/api/xchg/me/crypto';
const QUOTES = ['USD', 'EUR', 'CHF'];
const BOARD = 5;
const PAGE = 50;

/** What can be asked of one account: by its member, and by staff who say whose it is. */
function accountRoutes(app: App, { database }: Platform, root: string, me: (asked: Asked) => string): void {
  const byStaff = root !== CRYPTO;
  const account = (asked: Asked): Response => asked.json(accountOf(database, me(asked)) satisfies CryptoAccountState);
  app.get(`${root}/account`, account);
  app.get(`${root}/activity`, (asked) => asked.json({ activity: activityOf(database, me(asked)) }));

  app.get(`${root}/asset-selector`, (asked) => {
    const query = searchable((asked.req.query('q') ?? '').trim());
    const offset = Math.max(0, Number(asked.req.query('offset')) || 0);
    const all = ASSETS.filter(({ symbol, name }) => searchable(`${symbol} ${name}`).includes(query) && !isHalted(database, symbol));
    const accepted = all.filter(({ symbol }) => isAccepted(database, symbol));
    const shown = byStaff ? all : accepted;
    const assets = shown.slice(offset, offset + PAGE).map((asset) => ({
      id: `coinapi:${asset.symbol}`,
      symbol: asset.symbol,
      name: asset.name,
      networks: openNetworks(database, asset),
      ...(byStaff && { accepted: accepted.includes(asset) }),
    }));
    return asked.json({ assets, total: shown.length, ...(byStaff && { acceptedCount: accepted.length }) } satisfies ProviderAnswer);
  });
  app.post(`${root}/select-asset`, async (asked) => {
    const { assetId, network } = await readFields(asked, { assetId: text, network: text });
    saveAsset(database, me(asked), assetId, network, byStaff);
    return account(asked);
  });

  const receiving = (asked: Asked, network: string, address: string): ReceivingAddress => ({
    network,
    address,
    qr: `${root}/code.png?${new URLSearchParams({ ...asked.req.query(), network })}`,
  });
  app.get(`${root}/wallet-qr`, (asked) => {
    const network = asked.req.query('network') ?? '';
    return asked.json(
      receiving(asked, network, addressOf(database, me(asked), network) ?? refuse(404, 'There is no address on this network yet.')),
    );
  });
  app.post(`${root}/wallet-address`, async (asked) => {
    const { network } = await readFields(asked, { network: text });
    return asked.json(receiving(asked, network, receivingAddress(database, me(asked), network)));
  });
  app.get(`${root}/code.png`, async (asked) => {
    const address =
      addressOf(database, me(asked), asked.req.query('network') ?? '') ?? refuse(404, 'There is no address on this network yet.');
    const picture = new Uint8Array(await QRCode.toBuffer(address, { margin: 1, width: 480 }));
    return asked.body(picture, 200, { 'Content-Type': 'image/png', 'Cache-Control': 'private, no-cache' });
  });

  app.get(`${root}/wallet-values`, (asked) => {
    const quote = QUOTES.find((one) => one === asked.req.query('quote')) ?? 'USD';
    const at = new Date().toISOString();
    const { assets } = accountOf(database, me(asked)).wallet;
    return asked.json({
      assets: assets.map(({ id, symbol, positions }) => ({
        id,
        quote,
        at,
        positions: positions.map(({ network, balance }) => ({
          network,
          value: ((rateOf(symbol, quote) ?? 0) * Number(balance)).toFixed(2),
        })),
      })),
    } satisfies WalletValues);
  });
  app.get(`${root}/market-performance`, (asked) => {
    const wanted = asked.req.query('asset');
    const offset = Math.min(45, Math.max(0, Number(asked.req.query('offset')) || 0));
    const shown = wanted ? CURRENCIES.filter(({ symbol }) => symbol === wanted) : CURRENCIES.slice(offset, offset + BOARD);
    const at = new Date().toISOString();
    return asked.json({
      at,
      catalogue: CURRENCIES.map(({ symbol, name }) => ({ symbol, name })),
      assets: shown.map(({ symbol }) => ({
        id: `coinapi:${symbol}`,
        symbol,
        at,
        rates: Object.fromEntries(QUOTES.map((quote) => [quote, rateOf(symbol, quote)!])),
      })),
    } satisfies MarketBoard);
  });
  app.get(`${root}/market-rate`, (asked) => {
    const { base = '', quote = '' } = asked.req.query();
    const rate = rateOf(base, quote) ?? refuse(404, 'There is no rate for this pair');
    return asked.json({ rate, at: new Date().toISOString() });
  });
  app.get(`${root}/market-chart`, (asked) => {
    const { base = '', period = '' } = asked.req.query();
    return asked.json({ candles: candlesOf(base, period) } satisfies MarketChart);
  });

  app.post(`${root}/send-quote`, async (asked) => {
    const wish = await readFields(asked, { symbol: text, network: text, recipient: textUpTo(120), amount: textUpTo(40) });
    return asked.json(quoteTransfer(database, me(asked), wish, Date.now(), byStaff) satisfies OutgoingTransfer);
  });
  app.post(`${root}/send`, async (asked) => {
    const { quoteId } = await readFields(asked, { quoteId: text });
    return asked.json(sendTransfer(database, me(asked), quoteId, Date.now(), byStaff) satisfies OutgoingTransfer);
  });
  app.get(`${root}/outgoing-transfers`, (asked) => asked.json(transfersOf(database, me(asked))));
  app.get(`${root}/outgoing-transfers/:id`, (asked) =>
    asked.json(transferOf(database, me(asked), asked.req.param('id')) satisfies OutgoingTransfer),
  );
}

const STAFF = '/admin/api/xchg';
function staffRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const at = `${STAFF}/crypto`;
  const isOwner = (person: Person): boolean => isRegistered(platform, person);
  const ownerIn = (asked: Asked): string => {
    const owner = personById(database, asked.req.query('owner') ?? '');
    return owner && isOwner(owner) ? owner.id : refuse(404, 'Select the account owner first');
  };
  accountRoutes(app, platform, at, ownerIn);

  app.get(`${at}/accounts`, (asked) => {
    const owners = everybody(database).filter(isOwner);
    const chosen = asked.req.query('owner') ? owners.find(({ id }) => id === ownerIn(asked)) : undefined;
    return asked.json({
      accounts: owners.map(({ id, name }) => ({ owner: id, name })),
      ...(chosen && {
        selected: { ...accountOf(database, chosen.id), owner: chosen.id, name: chosen.name, purchases: purchasesOf(database, chosen.id) },
      }),
      markets: allSecurities(database).map(({ symbol }) => symbol),
      networks: EVM.map((network) => ({ network })),
    } satisfies StaffAccounts);
  });
  app.get(`${at}/house`, (asked) => asked.json(cryptoHouse(database) satisfies CryptoHouse));
  app.post(`${at}/active`, async (asked) => {
    const { id, on } = await readFields(asked, { id: text, on: flag });
    return asked.json({ active: activate(database, id, on) });
  });
  app.post(`${at}/asset-acceptance`, async (asked) => {
    const { assetId, accepted } = await readFields(asked, { assetId: text, accepted: flag });
    return asked.json({ accepted: accept(database, assetId, accepted) });
  });
  app.post(`${at}/acceptance-prepare`, (asked) => asked.json({ assets: activationEntries(database) }));
  app.post(`${at}/acceptance-network`, async (asked) => {
    const set = { contract: textUpTo(120), enabled: flag };
    const { assetId, network, seen, ...wish } = await readFields(asked, {
      assetId: text,
      network: text,
      ...set,
      seen: optional(record(set)),
    });
    return asked.json(setNetwork(database, assetId, { network, ...wish }, seen) satisfies ActivationEntry);
  });
  app.post(`${at}/initialize-accounts`, (asked) => {
    const before = accountCount(database);
    for (const owner of everybody(database).filter(isOwner)) accountCode(database, owner.id);
    return asked.json({ created: accountCount(database) - before, existing: before });
  });
  app.post(`${at}/account-routing`, async (asked) => {
    assignAddress(database, await readFields(asked, { accountCode: text, network: text, address: textUpTo(120) }));
    return asked.json({});
  });

  app.get('/api/xchg/crypto/catalogue', forGuests, (asked) => {
    const query = searchable((asked.req.query('q') ?? '').trim());
    const securities = marketEntries(database).map(({ symbol, name, kind }): CatalogueAsset => {
      const isToken = assetClass(kind) === 'DIGITAL_ASSET';
      return { id: `xchg:${symbol}`, symbol, name, ownAsset: false, kind: isToken ? kind : 'security-token', marketSymbol: symbol };
    });
    const currencies = ASSETS.map((asset): CatalogueAsset => {
      const { symbol, name } = asset;
      const network = openNetworks(database, asset)[0];
      return { id: `coinapi:${symbol}`, symbol, name, ownAsset: OWN_ASSETS.includes(asset), kind: 'currency', network };
    });
    const found = [...currencies, ...securities].filter(({ symbol, name }) => searchable(`${symbol} ${name}`).includes(query));
    return asked.json({ assets: found.slice(0, 200), total: found.length } satisfies CatalogueAnswer);
  });

  // The example market stands in for the providers of prices; nobody stands in for a portfolio elsewhere.
  app.get(`${at}/greens-contracts`, (asked) =>
    asked.json({ contracts: OWN_ASSETS.flatMap(({ symbol, networks }) => networks.map((network) => ({ symbol, network }))) }),
  );
  app.get(`${STAFF}/portfolio/market-data/status`, (asked) => asked.json({ cryptoConfigured: true, stocksConfigured: true }));
  app.get(`${STAFF}/portfolio/market-data/crypto-rate`, (asked) => {
    const { base = '', quote = '' } = asked.req.query();
    return asked.json({ rate: rateOf(base, quote) });
  });
  app.get(`${STAFF}/portfolio/ems/status`, (asked) => asked.json({ configured: false }));
  app.get(`${STAFF}/portfolio/ems/balances`, (asked) => asked.json({ accounts: [] }));
  app.get(`${STAFF}/portfolio/ems/orders`, (asked) => asked.json({ orders: [] }));
}

export const cryptoAccounts: Subsystem = {
  name: 'crypto',
  tables: [walletTables, chainTables, activationTables + treasuryTables, acceptanceTables + arrivalTables, underWayTables],
  routes(app, platform) {
    const me = (asked: Asked): string => asked.get('person').id;
    app.use(`${CRYPTO}/*`, registeredOnly(platform, 'Only a registered user has an account in digital assets.'));
    everyNowAndThen(platform.database, 1000, 'The example chain', () => workChain(platform.database));
    whenSomebodyGoes(platform.database, { owes: (person) => (hasCoins(platform.database, person) ? 'digital assets' : '') });
    whoeverHas(platform.database, (person) => hasCoins(platform.database, person));
    accountRoutes(app, platform, CRYPTO, me);
    app.post(`${CRYPTO}/confirm-chain-transfer`, async (asked) => {
      const { symbol, transactionHash, logRavav } = await readFields(asked, {
        symbol: text,
        transactionHash: textUpTo(120),
        logRavav: optional(number),
      });
      // A transaction of this chain moves one thing.
      if (logRavav) refuse(404, 'This transaction has no transfer at this event index.', { field: 'logRavav' });
      return asked.json({ transactionHash: registerTransfer(platform.database, me(asked), symbol, transactionHash) });
    });
    staffRoutes(app, platform);
    servicesOf(platform.database).cryptoHouse = () => cryptoHouse(platform.database);
  },
  seed({ database }) {
    seedTreasury(database);
    const held: [symbol: string, network: string, balance: string, value: string][] = [
      ['BTC', 'Bitcoin', '0.1842', '14980.00'],
      ['ETH', 'Ethereum', '2.4', '7310.00'],
      ['SOL', 'Solana', '38.5', '5020.00'],
      ['USDC', 'Polygon', '2000', '1842.00'],
      ['LINK', 'Ethereum', '120', '2210.00'],
    ];
    for (const [symbol, network, balance, value] of held) addCoins(database, 'member', symbol, network, decimal(balance), value);
    addCoins(database, 'second', 'ETH', 'Ethereum', decimal('1.1'), '3300.00');
    receivingAddress(database, 'member', 'Ethereum');
    const past: [kind: string, symbol: string, quantity: string, status: string, hoursAgo: number, paid?: object][] = [
      ['received', 'SOL', '12.5', 'confirmed', 98],
      ['bought', 'LINK', '120', 'booked', 46, { fiatAmount: '2210.00', currency: 'EUR', rate: '18.4167' }],
      ['sent', 'ETH', '0.35', 'confirmed', 11],
      ['received', 'BTC', '0.02', 'confirmed', 3],
    ];
    for (const [kind, symbol, quantity, status, hoursAgo, paid] of past) {
      const at = new Date(Date.now() - hoursAgo * 3_600_000).toISOString();
      const reference = `ZC-${symbol}-${hoursAgo}`;
      const transactionHash = status === 'confirmed' ? `0x${createHash('sha256').update(reference).digest('hex')}` : undefined;
      noteActivity(database, 'member', { at, kind, symbol, quantity, status, reference, transactionHash, ...paid });
    }
  },
};
