// What it costs to answer a press at the bank's desk, where every answer brings all accounts and customers that changed.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BankView } from '#bank/rules/records.ts';
import { createApp } from '../platform/server/app.ts';
import { inOneStep, run } from '../platform/server/base/data/database.ts';
import { hashToken } from '../platform/server/base/people/sessions.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import { openPlatform } from '../platform/server/start.ts';
import { type Comparison, middle } from './timing.ts';

const PRESSES = 25;
const DESK = 'http://localhost:8080/admin/api/bank/holvant';

async function press(customers: number): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-bench-desk-'));
  const site = { markup: async () => '', fixed: async () => undefined, file: async () => undefined };
  const platform = openPlatform(readSettings({ DATA_DIR: folder }), site);
  const { database, settings } = platform;
  const add = (sql: string): number =>
    run(database, `with recursive n (i) as (select 0 union all select i + 1 from n where i + 1 < ${customers}) ${sql}`);
  inOneStep(database, () => {
    add(`insert into people (id, name, email, password) select 'm' || i, 'Member ' || i, 'm' || i || '@many.example', '' from n`);
    add(`insert into bank_accounts (id, number, holder, type, currency, opened_at)
         select 'a' || i, '07-9' || (100000 + i) || '-11', 'm' || i, 'private', 'EUR', i from n`);
    const session = [hashToken('desk'), Date.now()];
    run(database, `insert into sessions (token, person, kind, began_at, is_used) values (?, 'admin', 'admin', ?, 1)`, ...session);
  });
  const app = createApp(platform);
  const headers = { Cookie: `zunt-${settings.port}-admin=desk`, Origin: new URL(DESK).origin, Host: new URL(DESK).host };
  const { state } = (await (await app.request(DESK, { headers })).json()) as BankView;
  const booking = { debit: 'gl:xchg', credit: 'acc:a1', amount: '1.00', date: '2026-01-02', text: 'Booked', reference: '' };
  const times: number[] = [];
  for (let turn = 0; turn < PRESSES; turn += 1) {
    const body = JSON.stringify({ ...booking, requestId: `press ${turn}` });
    const began = process.cpuUsage();
    await (await app.request(`${DESK}/bookings?known=${state}`, { method: 'POST', headers, body })).text();
    const { user, system } = process.cpuUsage(began);
    times.push((user + system) / 1000);
  }
  database.close();
  rmSync(folder, { recursive: true });
  return middle(times);
}

export async function deskAnswer(): Promise<Comparison> {
  const yardstick = await press(2000);
  return { name: 'a booking at a desk of 20,000 customers', ours: await press(20_000), yardstick, against: 'of 2,000' };
}
