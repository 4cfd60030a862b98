// Money that a member sends within the bank.
import { accountRef } from '#bank/rules/book.ts';
import { commission } from '#bank/rules/money.ts';
import type { Database } from '../../base/database.ts';
import { readFields, text, textUpTo } from '../../base/fields.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { accountOf, ownActive, receivingAccount } from '../accounts.ts';
import { BANK, bankAnswers } from '../answers.ts';
import { book, type NewEntry } from '../book.ts';
import { feeOf } from '../exchange/fees.ts';
import { amountOf } from '../fields.ts';

interface Transfer {
  from: string;
  to: string;
  amount: string;
  text: string;
  reference: string;
}

function transfer(database: Database, holder: string, asked: Transfer): number {
  const source = ownActive(database, holder, asked.from, 'Choose the account to send from');
  const to = asked.to.trim();
  const target = accountOf(database, holder, to) ?? receivingAccount(database, to, source.currency);
  // One answer for all: it tells nobody who has an account here.
  if (target?.status !== 'active' || (target.currency !== source.currency && target.holder !== holder)) {
    return refuse(404, `No account in ${source.currency} was found for this destination`);
  }
  const amount = amountOf(asked.amount);
  const fee = commission(feeOf(database, 'transfer'), amount);
  const { currency } = source;
  const debit = accountRef(source.id);
  const said = { text: asked.text || 'Transfer', reference: asked.reference };
  const entries: NewEntry[] = [{ debit, credit: accountRef(target.id), amount, currency, ...said }];
  if (fee) entries.push({ debit, credit: 'gl:fees', amount: fee, currency, text: 'Transfer fee' });
  return book(database, entries, { as: 'member', by: holder });
}

export const transferRoutes: Subsystem['routes'] = (app, platform) => {
  const wanted = { from: text, to: textUpTo(254), amount: text, text: textUpTo(140), reference: textUpTo(60), requestId: text };
  app.post(`${BANK}/me/transfers`, async (asked) => {
    const { requestId, ...typed } = await readFields(asked, wanted);
    const holder = asked.get('person').id;
    return bankAnswers(platform).member.once(asked, requestId, () => ({ booking: transfer(platform.database, holder, typed) }));
  });
};
