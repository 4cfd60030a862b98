// Digital assets: members' accounts at the exchange, an example market, and an example chain.
import QRCode from 'qrcode';
import type {
  CryptoAccountState,
  MarketBoard,
  MarketChart,
  OutgoingTransfer,
  ReceivingAddress,
  WalletValues,
} from '#bank/rules/crypto-records.ts';
import { decimal } from '#exchange/rules/decimal.ts';
import { readFields, text, textUpTo } from '../base/fields.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { requireRegistered } from '../exchange/members.ts';
import { chainTables, quoteTransfer, sendTransfer, transferNow, transfersOf, workChain } from './chain.ts';
import { CURRENCIES, candlesOf, rateOf } from './markets.ts';
import { accountOf, activityOf, addCoins, addressOf, noteActivity, receivingAddress, saveAsset, walletTables } from './wallets.ts';

const CRYPTO = '/marketplace/api/xchg/me/crypto';
const QUOTES = ['USD', 'EUR', 'CHF'];
const BOARD = 5;
const PAGE = 50;

export const cryptoAccounts: Subsystem = {
  name: 'crypto',
  tables: [walletTables, chainTables],
  routes(app, platform) {
    const { database } = platform;
    const me = (asked: Asked): string => asked.get('person').id;
    app.use(`${CRYPTO}/*`, async (asked, next) => {
      requireRegistered(platform, asked.get('person'), 'Only a registered user has an account in digital assets.');
      await next();
    });
    const account = (asked: Asked): Response => {
      workChain(database);
      return asked.json(accountOf(database, me(asked)) satisfies CryptoAccountState);
    };
    app.get(`${CRYPTO}/account`, account);
    app.get(`${CRYPTO}/activity`, (asked) => {
      workChain(database);
      return asked.json({ activity: activityOf(database, me(asked)) });
    });

    app.get(`${CRYPTO}/asset-selector`, (asked) => {
      const query = (asked.req.query('q') ?? '').trim().toLowerCase();
      const offset = Math.max(0, Number(asked.req.query('offset')) || 0);
      const all = CURRENCIES.filter(({ symbol, name }) => `${symbol} ${name}`.toLowerCase().includes(query));
      const assets = all
        .slice(offset, offset + PAGE)
        .map(({ symbol, name, networks }) => ({ id: `coinapi:${symbol}`, symbol, name, networks }));
      return asked.json({ assets, total: all.length });
    });
    app.post(`${CRYPTO}/select-asset`, async (asked) => {
      const { assetId, network } = await readFields(asked, { assetId: text, network: text });
      saveAsset(database, me(asked), assetId, network);
      return account(asked);
    });

    const receiving = (network: string, address: string): ReceivingAddress => ({
      network,
      address,
      qr: `${CRYPTO}/code.png?${new URLSearchParams({ network })}`,
    });
    app.get(`${CRYPTO}/wallet-qr`, (asked) => {
      const network = asked.req.query('network') ?? '';
      return asked.json(
        receiving(network, addressOf(database, me(asked), network) ?? refuse(404, 'There is no address on this network yet.')),
      );
    });
    app.post(`${CRYPTO}/wallet-address`, async (asked) => {
      const { network } = await readFields(asked, { network: text });
      return asked.json(receiving(network, receivingAddress(database, me(asked), network)));
    });
    app.get(`${CRYPTO}/code.png`, async (asked) => {
      const address =
        addressOf(database, me(asked), asked.req.query('network') ?? '') ?? refuse(404, 'There is no address on this network yet.');
      const picture = new Uint8Array(await QRCode.toBuffer(address, { margin: 1, width: 480 }));
      return asked.body(picture, 200, { 'Content-Type': 'image/png', 'Cache-Control': 'private, no-cache' });
    });

    app.get(`${CRYPTO}/wallet-values`, (asked) => {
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
    app.get(`${CRYPTO}/market-performance`, (asked) => {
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
    app.get(`${CRYPTO}/market-rate`, (asked) => {
      const { base = '', quote = '' } = asked.req.query();
      const rate = rateOf(base, quote) ?? refuse(404, 'There is no rate for this pair');
      return asked.json({ rate, at: new Date().toISOString() });
    });
    app.get(`${CRYPTO}/market-chart`, (asked) => {
      const { base = '', period = '' } = asked.req.query();
      return asked.json({ candles: candlesOf(base, period) } satisfies MarketChart);
    });

    app.post(`${CRYPTO}/send-quote`, async (asked) => {
      const wish = await readFields(asked, { symbol: text, network: text, recipient: textUpTo(120), amount: textUpTo(40) });
      return asked.json(quoteTransfer(database, me(asked), wish) satisfies OutgoingTransfer);
    });
    app.post(`${CRYPTO}/send`, async (asked) => {
      const { quoteId } = await readFields(asked, { quoteId: text });
      return asked.json(sendTransfer(database, me(asked), quoteId) satisfies OutgoingTransfer);
    });
    app.get(`${CRYPTO}/outgoing-transfers`, (asked) => asked.json(transfersOf(database, me(asked))));
    app.get(`${CRYPTO}/outgoing-transfers/:id`, (asked) =>
      asked.json(transferNow(database, me(asked), asked.req.param('id')) satisfies OutgoingTransfer),
    );
  },
  seed({ database }) {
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
    const past: [kind: string, symbol: string, quantity: string, status: string, hoursAgo: number][] = [
      ['received', 'SOL', '12.5', 'confirmed', 98],
      ['bought', 'LINK', '120', 'booked', 46],
      ['sent', 'ETH', '0.35', 'confirmed', 11],
      ['received', 'BTC', '0.02', 'confirmed', 3],
    ];
    for (const [kind, symbol, quantity, status, hoursAgo] of past) {
      const at = new Date(Date.now() - hoursAgo * 3_600_000).toISOString();
      noteActivity(database, 'member', { at, kind, symbol, quantity, status, reference: `ZC-${symbol}-${hoursAgo}` });
    }
  },
};
