// The host of the card terminal: one simulated book for each person and currency, kept by the same rules that the example bank has.
import { applyPos, emptyPos, type PosLedger, type PosMessage, posView } from '#bank/rules/pos-engine.ts';
import type { GatewayStatus, PosRegisterEntry } from '#bank/rules/pos-tower.ts';
import { newId } from '#page/rules/new-id.ts';
import { type Database, inOneStep, row, rows, run } from '../../base/data/database.ts';
import type { Asked, Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { oneOf, readFields, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { orRefuse } from './refusals.ts';
import { sharedDemoRoutes } from './shared-demo.ts';
import { keepPayment, paymentTables, terminalOwner } from './terminals.ts';

const SIDES = ['/marketplace/api/pos', '/admin/api/gateway/pos'];

const ownerOf = (asked: Asked): string => terminalOwner(asked.get('person').id, asked.req.path.startsWith('/admin'));

function ledgerOf(database: Database, owner: string, currency: string): PosLedger {
  const kept = row<{ ledger: string }>(database, 'select ledger from pos_ledgers where owner = ? and currency = ?', owner, currency);
  return kept ? (JSON.parse(kept.ledger) as PosLedger) : emptyPos(currency);
}

const REQUIRED = {
  bank: ['name', 'iban', 'bic'],
  card: ['name', 'token', 'last4'],
  contract: ['name', 'symbol', 'network', 'contract'],
} as const;

export const pos: Subsystem = {
  name: 'bank-pos',
  tables: [
    `create table pos_ledgers (owner text not null, currency text not null, ledger text not null, primary key (owner, currency));
     create table pos_register (id text primary key, owner text not null, entry text not null, at integer not null);
     create table pos_doors (name text primary key, is_open integer not null);`,
    paymentTables,
  ],
  routes(app, platform) {
    const { database } = platform;
    sharedDemoRoutes(app, platform);
    for (const side of SIDES) {
      app.get(side, (asked) =>
        asked.json(orRefuse(() => posView(ledgerOf(database, ownerOf(asked), asked.req.query('currency') ?? 'EUR')))),
      );

      app.post(side, async (asked) => {
        const message = (await asked.req.json().catch(() => undefined)) as { currency?: unknown } | undefined;
        const owner = ownerOf(asked);
        const answer = inOneStep(database, () =>
          orRefuse(() => {
            const ledger = ledgerOf(database, owner, typeof message?.currency === 'string' ? message.currency : 'EUR');
            const made = applyPos(ledger, message);
            if (!made.duplicate) {
              run(database, 'insert or replace into pos_ledgers values (?, ?, ?)', owner, ledger.currency, JSON.stringify(ledger));
              keepPayment(database, asked.get('person').id, message as PosMessage, made);
            }
            return made;
          }),
        );
        return asked.json(answer);
      });

      app.get(`${side}/gateway`, (asked) => {
        const isOpen = !!row<{ is_open: number }>(database, "select is_open from pos_doors where name = 'cards'")?.is_open;
        // No card network is connected here, so the door stays shut whatever its switch says.
        return asked.json({ open: isOpen, productionReady: false, externalRoutes: 'denied' } satisfies GatewayStatus);
      });

      app.get(`${side}/register`, (asked) => {
        const kept = rows<{ id: string; entry: string }>(
          database,
          'select id, entry from pos_register where owner = ? order by at',
          ownerOf(asked),
        );
        return asked.json({ entries: kept.map(({ id, entry }) => ({ ...JSON.parse(entry), id }) as PosRegisterEntry) });
      });

      app.post(`${side}/register`, async (asked) => {
        const { requestId, ...entry } = await readFields(asked, {
          kind: oneOf('bank', 'card', 'contract'),
          name: textUpTo(140),
          currency: textUpTo(3),
          iban: textUpTo(42),
          bic: textUpTo(11),
          token: textUpTo(120),
          last4: textUpTo(4),
          symbol: textUpTo(12),
          network: textUpTo(50),
          contract: textUpTo(120),
          requestId: textUpTo(80),
        });
        for (const name of REQUIRED[entry.kind]) if (!entry[name].trim()) refuse(400, 'Fill in every field.', { field: name });
        if (entry.kind === 'card' && !/^\d{4}$/.test(entry.last4)) refuse(400, 'Enter the last four digits only.', { field: 'last4' });
        // A whole card number never belongs here, whatever field it was typed into.
        if (/\d{12,}/.test(entry.token.replace(/[\s-]/g, ''))) refuse(400, 'Never enter a full card number.', { field: 'token' });
        const known = Object.fromEntries(Object.entries(entry).filter(([, value]) => value));
        const status = entry.kind === 'contract' ? { status: 'registered' } : {};
        const kept = [newId(), ownerOf(asked), JSON.stringify({ ...known, ...status }), Date.now()];
        once(asked, platform, requestId, () => void run(database, 'insert into pos_register values (?, ?, ?, ?)', ...kept));
        return asked.json({ saved: true });
      });
    }

    app.put('/admin/api/gateway/doors/cards', async (asked) => {
      const { state } = await readFields(asked, { state: oneOf('open', 'shut') });
      if (state === 'open') refuse(409, 'No card network is connected, so the gateway stays closed.');
      run(database, "insert or replace into pos_doors values ('cards', 0)");
      return asked.json({});
    });
  },
};
