// The shareholders of a company that is registered here, each in a row of their own.
import { emptyHolder } from '#company/rules/holders.ts';
import { type CompanyHolder, FIRST_HOLDERS, type HoldersAnswer } from '#company/rules/records.ts';
import { type EntryFields, type EntryList, entryList } from '#page/entry-list.ts';
import { h } from '#ui/h.ts';
import { api } from './api.ts';
import { showEuropean } from './fields.ts';
import { COMPANY } from './page.ts';
import { europe, plainNumber } from './rules/numbers.ts';

function holderRow(): EntryFields<CompanyHolder> {
  const input = (key: string, placeholder: string, more: object): HTMLInputElement =>
    h('input', { class: 'input', name: key, placeholder, 'aria-label': placeholder, autocomplete: 'off', ...more });
  const name = input('holderName', 'Name', { maxlength: 120 });
  const email = input('holderEmail', 'Email', { type: 'email', maxlength: 254 });
  const shares = input('holderShares', 'Shares', { inputmode: 'numeric', maxlength: 40 });
  showEuropean(shares);
  const address = h('small');
  return {
    fields: [name, email, shares, address],
    show(now) {
      address.textContent = now.address;
      address.hidden = !now.address;
      for (const [field, text] of [
        [name, now.name],
        [email, now.email],
      ] as const)
        if (field.value !== text) field.value = text;
      if (plainNumber(shares.value) !== now.shares) shares.value = europe(now.shares);
    },
    read: (seen) => ({ ...seen, name: name.value, email: email.value, shares: plainNumber(shares.value) }),
  };
}

/** `company` tells whose shareholders they are. */
export const holderRows = (company: () => string, edited: () => void): EntryList<CompanyHolder> =>
  entryList({
    label: 'Shareholders',
    one: 'shareholder',
    look: 'xr-holder',
    page: FIRST_HOLDERS,
    async read(from, text) {
      const query = new URLSearchParams({ from: String(from), find: text });
      const { holders, count } = await api<HoldersAnswer>(`${COMPANY}/${encodeURIComponent(company())}/holders?${query}`);
      return { entries: holders, count };
    },
    make: holderRow,
    empty: emptyHolder,
    edited,
  });
