import { api } from '#page/asking/api.ts';
import { holderRows } from '#page/drawing/holder-rows.ts';
import { companyAddress } from './calls.ts';
import { companyNumber } from './rules/numbers.ts';

/** What the register has is grouped; what somebody writes stands as it is written. */
const grouped = (shares: string, seen: string): string => (shares && shares === seen ? companyNumber(shares) : shares);

/** `company` tells whose shareholders they are. */
export const companyHolders = (company: () => string) =>
  holderRows({
    look: 'company-holder',
    ask: (query) => api(`${companyAddress(company())}/holders?${query}`),
    shares: (field) => ({
      show(shares, seen) {
        const text = grouped(shares, seen);
        if (field.value !== text) field.value = text;
      },
      read: (seen) => (field.value === grouped(seen, seen) ? seen : field.value),
    }),
  });
