// The shareholders of a company, each in a row of its own.
import { api } from '#page/api.ts';
import { type EntryFields, type EntryList, entryList } from '#page/entry-list.ts';
import { h } from '#ui/h.ts';
import { companyAddress } from './calls.ts';
import { emptyHolder } from './rules/holders.ts';
import { companyNumber } from './rules/numbers.ts';
import { type CompanyHolder, FIRST_HOLDERS, type HoldersAnswer } from './rules/records.ts';

function companyHolderRow(): EntryFields<CompanyHolder> {
  const input = (label: string, limits: object): HTMLInputElement =>
    h('input', { class: 'input', name: `holder${label}`, placeholder: label, 'aria-label': label, autocomplete: 'off', ...limits });
  const name = input('Name', { maxlength: 120 });
  const email = input('Email', { type: 'email', maxlength: 254 });
  const shares = input('Shares', { inputmode: 'numeric' });
  /** What the register has is grouped; what somebody writes stands as it is written. */
  const grouped = (count: string, seen: CompanyHolder): string => (count && count === seen.shares ? companyNumber(count) : count);
  return {
    fields: [name, email, shares],
    show(now, seen) {
      const texts = [now.name, now.email, grouped(now.shares, seen)];
      [name, email, shares].forEach((field, place) => {
        if (field.value !== texts[place]) field.value = texts[place]!;
      });
    },
    read: (seen) => ({
      ...seen,
      name: name.value,
      email: email.value,
      shares: shares.value === grouped(seen.shares, seen) ? seen.shares : shares.value,
    }),
  };
}

/** `company` tells whose shareholders they are. */
export const holderRows = (company: () => string): EntryList<CompanyHolder> =>
  entryList({
    label: 'Shareholders',
    one: 'shareholder',
    look: 'company-holder',
    page: FIRST_HOLDERS,
    async read(from, text) {
      const query = new URLSearchParams({ from: String(from), find: text });
      const { holders, count } = await api<HoldersAnswer>(`${companyAddress(company())}/holders?${query}`);
      return { entries: holders, count };
    },
    make: companyHolderRow,
    empty: emptyHolder,
  });
