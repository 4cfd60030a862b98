// The treasury's own digital assets, and the register of what was booked to and from them.
import type { CryptoHouse } from '#bank/rules/crypto-records.ts';
import { type Database, rows, run } from '../base/data/database.ts';
import { registeredAssets } from './activation.ts';
import { nameOf } from './markets.ts';

export const treasuryTables = `
  create table crypto_treasury (no integer primary key autoincrement, at text not null, symbol text not null, network text not null,
    qty integer not null, hash text not null unique);`;

/** What it holds is the sum of what was booked. */
export const cryptoHouse = (database: Database): CryptoHouse => ({
  cryptoAssets: registeredAssets(database),
  cryptoAccount: {
    coins: rows<{ symbol: string; network: string; balance: number }>(
      database,
      'select symbol, network, sum(qty) as balance from crypto_treasury group by symbol, network order by min(no)',
    ).map(({ symbol, network, balance }) => ({ symbol, name: nameOf(symbol), network, balance: String(balance), value: '', currency: '' })),
    transfers: rows<{ at: string; symbol: string; network: string; qty: number; hash: string }>(
      database,
      'select at, symbol, network, qty, hash from crypto_treasury order by at desc, no desc limit 200',
    ).map((transfer) => ({ ...transfer, qty: String(transfer.qty) })),
  },
});

export function seedTreasury(database: Database): void {
  const booked: [day: string, symbol: string, network: string, qty: number][] = [
    ['2026-03-02', 'ZG', 'Ethereum', 2_500_000],
    ['2026-03-02', 'ZGi', 'Ethereum', 400_000],
    ['2026-06-15', 'ZG', 'Ethereum', -150_000],
    ['2026-09-30', 'ZG', 'Polygon', 150_000],
  ];
  for (const [place, [day, symbol, network, qty]] of booked.entries())
    run(
      database,
      'insert into crypto_treasury (at, symbol, network, qty, hash) values (?, ?, ?, ?, ?)',
      `${day}T09:00:00.000Z`,
      symbol,
      network,
      qty,
      `ZT-${day.replaceAll('-', '')}-${place + 1}`,
    );
}
