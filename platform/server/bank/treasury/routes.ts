// The treasury: every write answers with the whole of it.
import {
  type NetworkAccount,
  ROUTING_LENGTHS,
  type Routing,
  type TreasuryAnswer,
  type TreasuryBook,
  type TreasuryMessage,
} from '#bank/rules/treasury.ts';
import type { Database } from '../../base/data/database.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { type Field, fieldsOf, oneOf, text, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { CURRENCIES } from '../rates.ts';
import { auditRecords, auditTables, isChainWhole, record } from './audit.ts';
import {
  bookJournal,
  journalPart,
  openTreasuryAccount,
  reverseJournal,
  treasuryAccounts,
  treasuryBalance,
  treasuryTables,
} from './ledger.ts';
import { keepMessage, keptMessages, messageTables } from './messages.ts';
import { networkAccounts, networkTables, saveNetworkAccount } from './network.ts';
import { seedManyJournals, seedTreasury } from './seed.ts';

const treasuryBook = (database: Database, isOpened = false): TreasuryBook => ({
  currencies: CURRENCIES,
  accounts: treasuryAccounts(database),
  correspondents: [],
  networkAccounts: networkAccounts(database),
  reconciliations: [],
  messages: keptMessages(database),
  trialBalance: treasuryBalance(database),
  auditValid: isChainWhole(database, isOpened),
  ...journalPart(database),
  ...auditRecords(database),
});

const words = textUpTo(500);
const EVIDENCE = { date: text, reference: words, evidence: words };
const ROUTING = {
  id: text,
  revision: text,
  ...(Object.fromEntries(Object.entries(ROUTING_LENGTHS).map(([field, most]) => [field, textUpTo(most)])) as Record<
    keyof Routing | 'evidence' | 'commonAccountId',
    Field<string>
  >),
};

/** Members may give these to whoever pays them. */
const routingOf = ({
  commonAccountId: _,
  evidence: __,
  revision: ___,
  ...routing
}: NetworkAccount): Omit<NetworkAccount, 'commonAccountId' | 'evidence' | 'revision'> => routing;

function clearingAccount(database: Database, chosen: string): TreasuryMessage['clearingAccount'] {
  if (!chosen) return undefined;
  const found = networkAccounts(database).find(({ id }) => chosen === `network:${id}`);
  if (!found) return refuse(400, 'Choose the clearing account', { field: 'clearingAccountId' });
  return { kind: 'network', id: found.id, label: found.label, currency: found.currency };
}

export const bankTreasury: Subsystem = {
  name: 'bank-treasury',
  tables: [treasuryTables, auditTables, messageTables, networkTables],
  routes(app, platform) {
    const { database } = platform;
    bankAnswers(platform).member.show(() => ({ receivingBanks: networkAccounts(database).map(routingOf) }));

    const actions: Record<string, (body: string, by: string) => { id: string }> = {
      accounts(body) {
        const typed = fieldsOf(body, { type: oneOf('common', 'suspense'), number: textUpTo(40), name: words, currency: text });
        return openTreasuryAccount(database, typed);
      },
      journals(body, by) {
        const typed = fieldsOf(body, { debit: text, credit: text, currency: text, amount: text, ...EVIDENCE });
        return bookJournal(database, by, typed);
      },
      reversals: (body, by) => reverseJournal(database, by, fieldsOf(body, { journalId: text, ...EVIDENCE })),
      messages(body) {
        const wanted = { clearingAccountId: text, direction: oneOf('outbox', 'inbox'), content: textUpTo(64_000) };
        const { clearingAccountId, ...message } = fieldsOf(body, wanted);
        return keepMessage(database, { ...message, clearingAccount: clearingAccount(database, clearingAccountId) });
      },
      'network-accounts': (body) => saveNetworkAccount(database, fieldsOf(body, ROUTING)),
    };
    app.get(`${STAFF}/treasury`, (asked) => asked.json(treasuryBook(database, true)));
    app.get(`${STAFF}/treasury/journals`, (asked) => {
      const before = Number(asked.req.query('before'));
      return asked.json(journalPart(database, Number.isSafeInteger(before) ? before : 0));
    });
    app.post(`${STAFF}/treasury/:action`, async (asked) => {
      const action = asked.req.param('action');
      const work = Object.hasOwn(actions, action) ? actions[action]! : refuse(404, 'This is not available');
      const body = await asked.req.text();
      const { requestId } = fieldsOf(body, { requestId: text });
      const by = asked.get('person').id;
      const result = once(asked, platform, requestId, () => {
        const made = work(body, by);
        record(database, by, action, JSON.parse(body), made);
        return made;
      });
      return asked.json({ result, book: treasuryBook(database) } satisfies TreasuryAnswer);
    });
  },
  seed: seedTreasury,
  seedMuch: seedManyJournals,
};
