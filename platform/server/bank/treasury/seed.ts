import { inOneStep } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { bookJournal, openTreasuryAccount } from './ledger.ts';
import { saveNetworkAccount } from './network.ts';

const NONE = { bankAddress: '', holderAddress: '', transitNumber: '', institutionNumber: '', intermediaryBank: '', intermediaryBic: '' };
const MORE = { ...NONE, intermediaryAccount: '', reference: '', evidence: 'Example', id: '', revision: '', accountHolder: 'HOLVANT Bank' };

/** The example bank's accounts at two other example banks. */
export function seedTreasury({ database }: Platform): void {
  const account = (name: string, currency: string, type: 'common' | 'suspense' = 'common'): string =>
    openTreasuryAccount(database, { type, name, currency }).id;
  const [euros, dollars] = [account('Euro clearing', 'EUR'), account('Dollar clearing', 'USD')];
  account('Euro suspense', 'EUR', 'suspense');
  saveNetworkAccount(database, {
    ...MORE,
    ...{ label: 'Euro collection account', country: 'AT', currency: 'EUR', commonAccountId: euros, bankName: 'Example Bank Vienna' },
    ...{ accountType: 'iban', accountNumber: 'AT00 0000 0000 0000 0001', bic: 'EXAMATWW', aba: '' },
  });
  saveNetworkAccount(database, {
    ...MORE,
    ...{ label: 'Dollar collection account', country: 'US', currency: 'USD', commonAccountId: dollars, bankName: 'Example Bank New York' },
    ...{ accountType: 'account', accountNumber: '000000001', bic: 'EXAMUS33', aba: '000000000' },
  });
}

export function seedManyJournals({ database }: Pick<Platform, 'database'>, count = 2000): void {
  inOneStep(database, () => {
    const [debit, credit] = ['Example assets', 'Example settlements'].map(
      (name) => openTreasuryAccount(database, { type: 'common', name, currency: 'CHF' }).id,
    );
    for (let journal = 1; journal <= count; journal += 1) {
      const evidence = { date: '2026-12-01', reference: `Example ${journal}`, evidence: 'Example' };
      bookJournal(database, 'bank', { debit: debit!, credit: credit!, currency: 'CHF', amount: `${journal % 900}.50`, ...evidence });
    }
  });
}
