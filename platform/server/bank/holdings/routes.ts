// What the bank itself owns.
import { fmt } from '#bank/rules/money.ts';
import type { BankView, Holding } from '#bank/rules/records.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { balanceOn } from '../book.ts';
import { holdingRef } from '../ledger.ts';
import { CURRENCIES } from '../rates.ts';
import { bookerNames, statementPart } from '../statements.ts';

const KINDS = [
  { key: 'deposit', label: 'Deposit' },
  { key: 'security', label: 'Security' },
  { key: 'metal', label: 'Precious metal' },
  { key: 'property', label: 'Property' },
];

interface Kept {
  key: string;
  name: string;
  kind: string;
  currency: string;
  note: string;
}

function shownHolding(database: Database, { key, name, kind, currency, note }: Kept): Holding {
  const ref = holdingRef(key);
  // It grows where a customer's account falls.
  const balance = fmt(0 - balanceOn(database, ref, currency));
  const kindLabel = KINDS.find((one) => one.key === kind)?.label ?? kind;
  return { key, ref, name, kindLabel, currency, note, balance, balanceText: `${currency} ${balance}` };
}

/** The statement of the holding that is open on the page comes along. */
function holdings(database: Database, open?: string): Partial<BankView> {
  const all = rows<Kept>(database, 'select key, name, kind, currency, note from bank_holdings order by opened_at, key');
  const shown = all.find(({ key }) => key === open);
  const side = shown && { ref: holdingRef(shown.key), currency: shown.currency, isBanks: true };
  const part = side && statementPart(database, side, {}, { bookers: bookerNames(database) });
  return {
    holdings: all.map((holding) => shownHolding(database, holding)),
    holdingKinds: KINDS,
    ...(part && { holdingStatement: { holding: shown.key, rows: part.rows, earlier: part.from } }),
  };
}

export const holdingRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { staff } = bankAnswers(platform);
  staff.show((asked) => holdings(database, asked.req.query('holding')));

  app.post(`${STAFF}/holdings`, async (asked) => {
    const wanted = { name: textUpTo(80), kind: text, currency: text, note: textUpTo(140), requestId: text };
    const { name, kind, currency, note, requestId } = await readFields(asked, wanted);
    if (!name.trim()) refuse(400, 'Enter the name of the holding');
    if (!KINDS.some(({ key }) => key === kind)) refuse(400, 'Choose the kind of holding');
    if (!CURRENCIES.includes(currency)) refuse(400, 'Choose a currency');
    return staff.once(asked, requestId, () => {
      const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_holdings')!;
      const key = `holding-${count + 1}`;
      run(database, 'insert into bank_holdings values (?, ?, ?, ?, ?, ?)', key, name.trim(), kind, currency, note.trim(), Date.now());
      return { holding: key };
    });
  });
};
