// Accounts elsewhere that a member has paid before.
import { AGAIN_AFTER } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { bank } from '../page.ts';
import { request } from '../request.ts';
import { type KnownRouting, transferAccountKey } from '../rules/destinations.ts';
import type { ExternalBeneficiary } from '../rules/records.ts';

export type KnownBank = KnownRouting & { id: string };

export const isIban = (account: string): boolean => /^[A-Z]{2}/.test(transferAccountKey(account));

const ofBeneficiary = ({ id, name, iban, bic, bankName, currency, country }: ExternalBeneficiary): KnownBank => ({
  ...{ id, bic, bankName, currency, country },
  accountNumber: iban,
  accountType: 'iban',
  accountHolder: name,
});

/** One account that was kept in two writings is one: the newer counts. */
export const oncePerAccount = (beneficiaries: readonly ExternalBeneficiary[]): KnownBank[] => [
  ...new Map(beneficiaries.map((one) => [`${transferAccountKey(one.iban)} ${one.currency}`, ofBeneficiary(one)])).values(),
];

let keeping: Promise<unknown> = Promise.resolve();

/** The next transfer to the same account finds its way by itself. Nobody waits for this, and what was corrected last arrives last. */
export function keepBeneficiary(iban: string, routing: KnownRouting, currency: string): void {
  const { accountHolder: name, bankName, bic, country } = routing;
  if (!isIban(iban) || !name || !bankName || !bic) return;
  const body = { name, iban, bic, bankName, currency, country };
  const keep = (): Promise<{ beneficiaries: ExternalBeneficiary[] }> => request('/external-beneficiaries', { method: 'POST', body });
  keeping = keeping
    .then(() => retry(keep, { waits: AGAIN_AFTER }))
    .then(({ beneficiaries }) => {
      if (bank.data) bank.data.beneficiaries = beneficiaries;
    })
    .catch(() => {});
}
