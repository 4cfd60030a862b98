// The shareholders of a company, each in a row of its own, on every page where they are written.
import { emptyHolder } from '#company/rules/holders.ts';
import { type CompanyHolder, FIRST_HOLDERS, type HoldersAnswer } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { type EntryFields, type EntryList, entryList } from './entry-list.ts';

interface HolderRows {
  /** The class of a row. */
  look: string;
  /** Shareholders also have an address in words. */
  withAddress?: boolean;
  ask(query: URLSearchParams): Promise<HoldersAnswer>;
  /** Each page groups numbers in its own way. */
  shares(field: HTMLInputElement): {
    show(shares: string, seen: string): void;
    read(seen: string): string;
  };
  edited?(): void;
}

export function holderRows({ look, withAddress, ask, shares, edited }: HolderRows): EntryList<CompanyHolder> {
  const input = (label: string, limits: object): HTMLInputElement =>
    h('input', { class: 'input', name: `holder${label}`, placeholder: label, 'aria-label': label, autocomplete: 'off', ...limits });

  function companyHolderRow(): EntryFields<CompanyHolder> {
    const name = input('Name', { maxlength: 120 });
    const email = input('Email', { type: 'email', maxlength: 254 });
    const count = input('Shares', { inputmode: 'numeric', maxlength: 40 });
    const counted = shares(count);
    const address = h('small');
    return {
      fields: [name, email, count, ...(withAddress ? [address] : [])],
      show(now, seen) {
        if (name.value !== now.name) name.value = now.name;
        if (email.value !== now.email) email.value = now.email;
        counted.show(now.shares, seen.shares);
        address.textContent = now.address;
        address.hidden = !now.address;
      },
      read: (seen) => ({ ...seen, name: name.value, email: email.value, shares: counted.read(seen.shares) }),
    };
  }

  return entryList({
    label: 'Shareholders',
    one: 'shareholder',
    look,
    page: FIRST_HOLDERS,
    async read(from, text) {
      const { holders, count } = await ask(new URLSearchParams({ from: String(from), find: text }));
      return { entries: holders, count };
    },
    make: companyHolderRow,
    empty: emptyHolder,
    edited,
  });
}
