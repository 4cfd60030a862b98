// Money that a member sends within the bank.
import { accountRef } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { ExternalBeneficiary } from '#bank/rules/records.ts';
import { type Database, rows, run } from '../../base/data/database.ts';
import { personById } from '../../base/people/sessions.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { accountOf, ownActive, receivingAccount } from '../accounts.ts';
import { BANK, bankAnswers } from '../answers.ts';
import { book, type NewEntry } from '../book.ts';
import { checkShownFee, costAt } from '../exchange/fees.ts';
import { amountOf } from '../fields.ts';
import { CURRENCIES } from '../rates.ts';

export const beneficiaryTables = `
  create table bank_beneficiaries (
    no integer primary key autoincrement, holder text not null references people on delete cascade, name text not null, iban text not null,
    bic text not null, bank_name text not null, currency text not null, country text not null, unique (holder, iban, currency));`;

const beneficiaries = (database: Database, holder: string): ExternalBeneficiary[] =>
  rows<Omit<ExternalBeneficiary, 'bankName'> & { bank_name: string }>(
    database,
    'select cast(no as text) as id, name, iban, bic, bank_name, currency, country from bank_beneficiaries where holder = ? order by no',
    holder,
  ).map(({ bank_name, ...kept }) => ({ ...kept, bankName: bank_name }));

interface Transfer {
  from: string;
  to: string;
  amount: string;
  text: string;
  reference: string;
  /** As the page showed it. */
  fee: string;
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
  const fee = costAt(database, 'transfer', amount);
  const { currency } = source;
  checkShownFee(asked.fee, `${currency} ${fmt(fee)}`);
  const debit = accountRef(source.id);
  const said = { text: asked.text || 'Transfer', reference: asked.reference };
  // A transfer without words of its own says who paid; on the payer's side it says who was paid.
  const isPlain = asked.reference === source.number;
  const payerText = isPlain ? target.holder_name || personById(database, target.holder)!.name : '';
  const entries: NewEntry[] = [{ debit, credit: accountRef(target.id), amount, currency, ...said, payerText }];
  if (fee) entries.push({ debit, credit: 'gl:fees', amount: fee, currency, text: 'Transfer fee' });
  return book(database, entries, { as: 'member', by: holder });
}

export const transferRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  bankAnswers(platform).member.show((asked) => ({ beneficiaries: beneficiaries(database, asked.get('person').id) }));
  const outside = { name: textUpTo(300), iban: textUpTo(70), bic: textUpTo(11), bankName: textUpTo(300), currency: textUpTo(3) };
  app.post(`${BANK}/me/external-beneficiaries`, async (asked) => {
    const { name, iban, bic, bankName, currency, country } = await readFields(asked, { ...outside, country: textUpTo(2) });
    if (!name.trim() || !iban.trim() || !CURRENCIES.includes(currency)) refuse(400, 'Enter the account and its holder');
    const holder = asked.get('person').id;
    run(
      database,
      `insert into bank_beneficiaries (holder, name, iban, bic, bank_name, currency, country) values (?, ?, ?, ?, ?, ?, ?)
       on conflict do update set name = excluded.name, bic = excluded.bic, bank_name = excluded.bank_name, country = excluded.country`,
      ...[holder, name.trim(), iban.replace(/\s/g, '').toUpperCase(), bic, bankName, currency, country],
    );
    return asked.json({ beneficiaries: beneficiaries(database, holder) });
  });

  const wanted = {
    ...{ from: text, to: textUpTo(254), amount: text, text: textUpTo(140), reference: textUpTo(60) },
    ...{ fee: textUpTo(40), requestId: text },
  };
  app.post(`${BANK}/me/transfers`, async (asked) => {
    const { requestId, ...typed } = await readFields(asked, wanted);
    const holder = asked.get('person').id;
    return bankAnswers(platform).member.once(asked, requestId, () => ({ booking: transfer(platform.database, holder, typed) }));
  });
};
