// The example chain. A transfer is priced first, and leaves only as it was priced; then it waits for a block, and for others upon it.
import { createHash } from 'node:crypto';
import { type OutgoingTransfer, SENDING_NETWORKS } from '#bank/rules/crypto-records.ts';
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import { askedOfBlocked } from '../bank/customers/blocks.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { typedFigure } from '../exchange/typed.ts';
import { refuseHalted } from './activation.ts';
import { isAddress, withChecksum } from './keccak.ts';
import { addCoins, balanceOf, noteActivity, ownerOf } from './wallets.ts';

export const chainTables = `
  create table crypto_transfers (id text primary key, owner text not null references people on delete cascade, record text not null,
    made_at integer not null, sent_at integer);
  create index crypto_transfers_of_owner on crypto_transfers (owner, made_at);`;

/** Which transfers have come to whose account: those to an address that was assigned only later are registered by its member. */
export const arrivalTables = `
  create table crypto_arrivals (hash text primary key, owner text not null);
  insert or ignore into crypto_arrivals
    select record ->> 'transactionHash', crypto_addresses.owner from crypto_transfers join crypto_addresses
      on crypto_addresses.network = record ->> 'network' and lower(address) = lower(record ->> 'recipient')
    where record ->> 'status' = 'confirmed';`;

/** Serves only a query with the same words. */
export const underWayTables = `
  create index crypto_transfers_under_way on crypto_transfers (sent_at)
    where sent_at is not null and record ->> 'status' not in ('confirmed', 'failed');`;

const BLOCK_MS = 4000;
/** So many blocks lie on one before nobody turns it back. */
const FINAL_AFTER = 3;
const QUOTE_MS = 120_000;
const GAS = 21_000n;
const FEE_CURRENCIES: Record<string, string> = { Ethereum: 'ETH', 'BNB Smart Chain': 'BNB', Polygon: 'POL', Avalanche: 'AVAX' };
/** A contract that takes nothing: a transfer to it fails on the chain. */
const TAKES_NOTHING = '0x000000000000000000000000000000000000dead';

interface Row {
  id: string;
  owner: string;
  record: string;
  made_at: number;
  sent_at: number | null;
}
const keep = (database: Database, transfer: OutgoingTransfer): void =>
  void run(database, 'update crypto_transfers set record = ? where id = ?', JSON.stringify(transfer), transfer.id);

/** Nothing leaves the accounts of whom staff blocked, but they may still send for them. */
function refuseBlocked(database: Database, owner: string, byStaff: boolean): void {
  const asked = byStaff ? [] : askedOfBlocked(database, owner);
  if (asked.length) refuse(409, asked.join(' '));
}

/** Prices a transfer. Nothing moves yet. */
export function quoteTransfer(
  database: Database,
  owner: string,
  wish: { symbol: string; network: string; recipient: string; amount: string },
  now = Date.now(),
  byStaff = false,
): OutgoingTransfer {
  const { symbol, network } = wish;
  refuseBlocked(database, owner, byStaff);
  refuseHalted(database, symbol);
  if (!SENDING_NETWORKS.includes(network)) refuse(400, `Sending on ${network || 'this network'} is not configured`);
  const recipient = wish.recipient.trim();
  if (!isAddress(recipient)) refuse(400, `This is no address on ${network}. Copy it again in full.`, { field: 'recipient' });
  if (ownerOf(database, network, recipient) === owner) refuse(400, 'This is your own address.', { field: 'recipient' });
  const amount = typedFigure(wish.amount, { places: 8, wanted: 'Enter an amount such as 0.25', field: 'amount' });
  if (amount <= 0n) refuse(400, 'Enter an amount such as 0.25', { field: 'amount' });
  const balance = balanceOf(database, owner, symbol, network);
  if (amount > balance) refuse(409, `You have ${decimalText(balance)} ${symbol} on ${network}`, { field: 'amount' });
  const price = 1_000_000_000n * BigInt(2 + (Math.floor(now / 60_000) % 5));
  const transfer: OutgoingTransfer = {
    id: crypto.randomUUID(),
    status: 'quoted',
    amount: decimalText(amount),
    symbol,
    network,
    recipient: withChecksum(recipient),
    feeMode: 'sponsored',
    maximumNetworkFeeWei: String(GAS * price * 2n),
    feeCurrency: FEE_CURRENCIES[network]!,
  };
  run(database, 'insert into crypto_transfers values (?, ?, ?, ?, null)', transfer.id, owner, JSON.stringify(transfer), now);
  return transfer;
}

const found = (database: Database, owner: string, id: string): Row =>
  row<Row>(database, 'select * from crypto_transfers where id = ? and owner = ?', id, owner) ?? refuse(404, 'This transfer is not there.');

/** Sends what was priced, once: the quote's own id names the transfer. */
export function sendTransfer(database: Database, owner: string, id: string, now = Date.now(), byStaff = false): OutgoingTransfer {
  return inOneStep(database, () => {
    const { record, made_at, sent_at } = found(database, owner, id);
    const quote = JSON.parse(record) as OutgoingTransfer;
    if (sent_at) return transferOf(database, owner, id, now);
    refuseBlocked(database, owner, byStaff);
    refuseHalted(database, quote.symbol);
    if (now - made_at > QUOTE_MS) return transferOf(database, owner, id, now);
    const amount = decimal(quote.amount);
    if (amount > balanceOf(database, owner, quote.symbol, quote.network)) refuse(409, `There is not enough ${quote.symbol} any more`);
    const bookValue = addCoins(database, owner, quote.symbol, quote.network, -amount);
    const sent: OutgoingTransfer = { ...quote, status: 'authorized', ...(bookValue && { bookValue }) };
    keep(database, sent);
    run(database, 'update crypto_transfers set sent_at = ? where id = ?', now, id);
    return sent;
  });
}

/** Where a transfer stands. */
export const transferOf = (database: Database, owner: string, id: string, now = Date.now()): OutgoingTransfer => {
  const { record, made_at, sent_at } = found(database, owner, id);
  const transfer = JSON.parse(record) as OutgoingTransfer;
  const isTooOld = !sent_at && now - made_at > QUOTE_MS;
  return isTooOld ? { ...transfer, status: 'failed', error: 'This price is too old. Review the transfer again.' } : transfer;
};

export const transfersOf = (database: Database, owner: string): OutgoingTransfer[] =>
  rows<Row>(database, 'select * from crypto_transfers where owner = ? and sent_at is not null order by made_at desc limit 50', owner).map(
    ({ record }) => JSON.parse(record) as OutgoingTransfer,
  );

/** Brings every transfer that is on its way as far as the chain has come. Whatever ends one is booked with it. */
export function workChain(database: Database, now = Date.now()): void {
  const underWay = `select * from crypto_transfers where sent_at is not null and record ->> 'status' not in ('confirmed', 'failed')`;
  for (const { id, owner, record, sent_at } of rows<Row>(database, underWay)) {
    const transfer = JSON.parse(record) as OutgoingTransfer;
    const blocks = Math.floor((now - sent_at!) / BLOCK_MS);
    const isOver = blocks > FINAL_AFTER;
    const isTaken = transfer.recipient.toLowerCase() !== TAKES_NOTHING;
    const status = isOver ? (isTaken ? 'confirmed' : 'failed') : blocks > 1 ? 'submitted' : blocks > 0 ? 'signed' : 'authorized';
    if (status === transfer.status) continue;
    const next: OutgoingTransfer = {
      ...transfer,
      status,
      ...(blocks > 1 && { transactionHash: `0x${createHash('sha256').update(id).digest('hex')}` }),
      ...(isOver && { actualNetworkFeeWei: String(BigInt(transfer.maximumNetworkFeeWei) / 2n) }),
      ...(isOver && !isTaken && { error: 'The receiving contract refused the transfer. The amount is back in your account.' }),
    };
    inOneStep(database, () => {
      keep(database, next);
      if (isOver) settle(database, owner, next, new Date(now).toISOString());
    });
  }
}

function settle(
  database: Database,
  owner: string,
  { status, amount, symbol, network, recipient, transactionHash, bookValue }: OutgoingTransfer,
  at: string,
): void {
  const isDone = status === 'confirmed';
  const entry = { at, symbol, quantity: amount, status: isDone ? 'blockchain-confirmed' : 'failed', transactionHash };
  noteActivity(database, owner, { ...entry, kind: 'sent' });
  const receiver = ownerOf(database, network, recipient);
  if (!isDone) addCoins(database, owner, symbol, network, decimal(amount), bookValue);
  else if (receiver) arrive(database, receiver, { symbol, network, amount, transactionHash }, at);
}

function arrive(
  database: Database,
  receiver: string,
  { symbol, network, amount, transactionHash = '' }: Pick<OutgoingTransfer, 'symbol' | 'network' | 'amount' | 'transactionHash'>,
  at: string,
): void {
  if (!run(database, 'insert into crypto_arrivals values (?, ?) on conflict do nothing', transactionHash, receiver)) return;
  addCoins(database, receiver, symbol, network, decimal(amount));
  noteActivity(database, receiver, { at, symbol, quantity: amount, status: 'blockchain-confirmed', transactionHash, kind: 'received' });
}

/** Looks at a transfer on the chain that its member names, and books what has not come to their account yet. Nothing is sent. */
export function registerTransfer(database: Database, owner: string, symbol: string, hash: string, now = Date.now()): string {
  return inOneStep(database, () => {
    const sent = row<Row>(database, `select * from crypto_transfers where lower(record ->> 'transactionHash') = lower(?)`, hash.trim());
    const transfer = sent && (JSON.parse(sent.record) as OutgoingTransfer);
    if (!transfer || transfer.symbol !== symbol)
      return refuse(404, `No transfer of ${symbol} has this transaction hash.`, { field: 'transactionHash' });
    if (transfer.status !== 'confirmed')
      refuse(
        409,
        transfer.status === 'failed' ? 'This transfer failed on the blockchain.' : 'This transfer is not final yet. Try again soon.',
      );
    const isOwn = ownerOf(database, transfer.network, transfer.recipient) === owner;
    if (!isOwn && sent.owner !== owner) refuse(409, 'This transfer was not sent to one of your addresses.', { field: 'transactionHash' });
    if (isOwn) arrive(database, owner, transfer, new Date(now).toISOString());
    return transfer.transactionHash!;
  });
}
