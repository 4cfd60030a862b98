// Members' accounts in digital assets: what they hold on which chain, and where they receive it.
import { createHash } from 'node:crypto';
import {
  type CryptoAccountState,
  NETWORKS,
  type WalletActivity,
  type WalletAsset,
  type WalletPurchase,
} from '#bank/rules/crypto-records.ts';
import { cutTo, decimal, decimalText } from '#exchange/rules/decimal.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { isAccepted, openNetworks, refuseHalted, symbolOf } from './activation.ts';
import { isAddress, withChecksum } from './keccak.ts';
import { ASSETS, nameOf, OWN_ASSETS } from './markets.ts';

export const walletTables = `
  create table crypto_accounts (no integer primary key autoincrement, owner text not null unique references people on delete cascade);
  create table crypto_coins (owner text not null references people on delete cascade, symbol text not null, network text not null,
    balance text not null, value text not null default '', primary key (owner, symbol, network));
  create table crypto_addresses (owner text not null references people on delete cascade, network text not null, address text not null unique,
    primary key (owner, network));
  create table crypto_activity (no integer primary key autoincrement, owner text not null references people on delete cascade, at integer not null,
    entry text not null);
  create index crypto_activity_of_owner on crypto_activity (owner, no);`;

const PLACES = 8;
const SHOWN = 100;
const BOOK_CURRENCY = 'EUR';

/** Each member has one; it is opened when they first look. */
export function accountCode(database: Database, owner: string): string {
  const { no } =
    row<{ no: number }>(database, 'select no from crypto_accounts where owner = ?', owner) ??
    row<{ no: number }>(database, 'insert into crypto_accounts (owner) values (?) returning no', owner)!;
  return `ZC-07-${100_000 + no}`;
}

export const accountCount = (database: Database): number =>
  row<{ count: number }>(database, 'select count(*) as count from crypto_accounts')!.count;

interface Coin {
  symbol: string;
  network: string;
  balance: string;
  value: string;
}
const coinsOf = (database: Database, owner: string): Coin[] =>
  rows<Coin>(database, 'select symbol, network, balance, value from crypto_coins where owner = ? order by rowid', owner);

export const hasCoins = (database: Database, owner: string): boolean =>
  coinsOf(database, owner).some(({ balance }) => decimal(balance) > 0n) ||
  !!row(
    database,
    `select 1 from crypto_transfers where owner = ? and sent_at is not null and record ->> 'status' not in ('confirmed', 'failed')`,
    owner,
  );

export const balanceOf = (database: Database, owner: string, symbol: string, network: string): bigint =>
  decimal(
    row<{ balance: string }>(
      database,
      'select balance from crypto_coins where owner = ? and symbol = ? and network = ?',
      owner,
      symbol,
      network,
    )?.balance ?? '0',
  );

/** Coins that leave take their part of the book value along. Gives that, for those that come back; others that come have none. */
export function addCoins(database: Database, owner: string, symbol: string, network: string, change: bigint, value = ''): string {
  const before = balanceOf(database, owner, symbol, network);
  const next = before + change;
  if (next < 0n) throw new Error(`${owner} would owe ${symbol}`);
  const worth = decimal(coinsOf(database, owner).find((coin) => coin.symbol === symbol && coin.network === network)?.value || '0');
  const moved = change < 0n ? cutTo((worth * change) / before, 2) : decimal(value || '0');
  const left = worth + moved;
  run(
    database,
    `insert into crypto_coins values (?1, ?2, ?3, ?4, ?5) on conflict do update set balance = excluded.balance, value = excluded.value`,
    ...[owner, symbol, network, decimalText(next, PLACES), left > 0n ? decimalText(left, 2) : ''],
  );
  return moved < 0n ? decimalText(-moved) : '';
}

export const noteActivity = (database: Database, owner: string, entry: WalletActivity): void =>
  void run(database, 'insert into crypto_activity (owner, at, entry) values (?, ?, ?)', owner, Date.parse(entry.at), JSON.stringify(entry));

export const activityOf = (database: Database, owner: string): WalletActivity[] =>
  rows<{ entry: string }>(
    database,
    'select entry from crypto_activity where owner = ? order by at desc, no desc limit ?',
    owner,
    SHOWN,
  ).map(({ entry }) => JSON.parse(entry) as WalletActivity);

/** What was paid for each currency, in each currency that it was paid in. */
export function purchasesOf(database: Database, owner: string): WalletPurchase[] {
  const bought = rows<{ symbol: string; currency: string; amounts: string }>(
    database,
    `select entry ->> 'symbol' as symbol, entry ->> 'currency' as currency, json_group_array(entry ->> 'fiatAmount') as amounts
     from crypto_activity where owner = ? and entry ->> 'kind' = 'bought' and entry ->> 'fiatAmount' <> '' group by 1, 2 order by 1, 2`,
    owner,
  );
  return bought.map(({ symbol, currency, amounts }) => {
    const paid = JSON.parse(amounts) as string[];
    const fiatSpent = decimalText(
      paid.reduce((sum, amount) => sum + decimal(amount), 0n),
      2,
    );
    return { symbol, currency, fiatSpent, purchases: paid.length };
  });
}

export function accountOf(database: Database, owner: string): CryptoAccountState {
  const coins = coinsOf(database, owner);
  const assets = [...new Set(coins.map(({ symbol }) => symbol))].map((symbol): WalletAsset => {
    const own = coins.filter((coin) => coin.symbol === symbol);
    return {
      id: `coinapi:${symbol}`,
      symbol,
      name: nameOf(symbol),
      networks: own.map(({ network }) => ({ network })),
      positions: own.map(({ network, balance, value }) => ({ network, balance, ...(value && { value, currency: BOOK_CURRENCY }) })),
    };
  });
  return {
    account: { code: accountCode(database, owner) },
    coins: coins.map((coin) => ({
      ...coin,
      name: nameOf(coin.symbol),
      currency: coin.value && BOOK_CURRENCY,
      ...(OWN_ASSETS.some(({ symbol }) => symbol === coin.symbol) && { greens: coin.symbol.toUpperCase() }),
    })),
    wallet: { assets },
    bindings: rows(database, 'select network, address from crypto_addresses where owner = ? order by rowid', owner),
    activity: activityOf(database, owner),
    selectedAssets: coins.map(({ symbol, network }) => ({ assetId: `coinapi:${symbol}`, network })),
  };
}

/**
 * Adds a currency to the account, where it is not there yet. Members choose among what staff have accepted and configured; staff may also
 * take one that has no network yet.
 */
export function saveAsset(database: Database, owner: string, assetId: string, network: string, byStaff: boolean): void {
  const symbol = symbolOf(assetId);
  const currency = ASSETS.find((one) => one.symbol === symbol);
  refuseHalted(database, symbol);
  const open = currency ? openNetworks(database, currency) : [];
  const isOffered = byStaff && currency && open.length === 0 ? NETWORKS.includes(network) : open.includes(network);
  if (!isOffered || !(byStaff || isAccepted(database, symbol))) refuse(400, 'Choose an enabled blockchain network');
  run(database, `insert into crypto_coins values (?, ?, ?, '0', '') on conflict do nothing`, owner, symbol, network);
}

export const EVM = ['Ethereum', 'BNB Smart Chain', 'Polygon', 'Avalanche', 'Base', 'Arbitrum', 'Optimism'];
const LETTERS: Record<string, [start: string, letters: string, length: number]> = {
  Bitcoin: ['bc1q', 'qpzry9x8gf2tvdw0s3jn54khce6mua7l', 38],
  Solana: ['', '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz', 44],
  Tron: ['T', '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz', 33],
};

export const addressOf = (database: Database, owner: string, network: string): string | undefined =>
  row<{ address: string }>(database, 'select address from crypto_addresses where owner = ? and network = ?', owner, network)?.address;

/** Whose address it is, if it is one of the house. */
export const ownerOf = (database: Database, network: string, address: string): string | undefined =>
  row<{ owner: string }>(database, 'select owner from crypto_addresses where network = ? and lower(address) = lower(?)', network, address)
    ?.owner;

/** Where a member receives on a chain. It stays the same from the first time on. */
export function receivingAddress(database: Database, owner: string, network: string): string {
  const known = addressOf(database, owner, network);
  if (known) return known;
  if (!NETWORKS.includes(network)) refuse(400, 'Select a receiving network');
  const bytes = createHash('sha512').update(`${crypto.randomUUID()} ${network}`).digest();
  const [start, letters, length] = LETTERS[network] ?? ['', '', 0];
  const address = EVM.includes(network)
    ? withChecksum(`0x${bytes.subarray(0, 20).toString('hex')}`)
    : start + Array.from({ length }, (_, place) => letters[bytes[place]! % letters.length]).join('');
  run(database, 'insert into crypto_addresses values (?, ?, ?)', owner, network, address);
  return address;
}

/** Takes an address that the house keeps already. One that is given out stays. */
export function assignAddress(database: Database, wish: { accountCode: string; network: string; address: string }): void {
  const { network } = wish;
  const address = wish.address.trim();
  const no = Number(/^ZC-07-(\d+)$/.exec(wish.accountCode)?.[1]) - 100_000;
  const owner =
    row<{ owner: string }>(database, 'select owner from crypto_accounts where no = ?', no || 0)?.owner ??
    refuse(404, 'There is no such account.');
  if (!EVM.includes(network)) refuse(400, 'Select a network with addresses that begin with 0x');
  if (!isAddress(address)) refuse(400, `This is no address on ${network}. Copy it again in full.`, { field: 'address' });
  if (addressOf(database, owner, network)) refuse(409, `This account has an address on ${network} already.`);
  const written = withChecksum(address);
  if (row(database, 'select owner from crypto_addresses where address = ?', written)) refuse(409, 'This address is assigned already.');
  run(database, 'insert into crypto_addresses values (?, ?, ?)', owner, network, written);
}
