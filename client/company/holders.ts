// The shareholders of a company, row by row. A row is known by its shareholder's id; one that was added has none until it is saved.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { companyNumber } from './rules/numbers.ts';
import type { CompanyHolder } from './rules/records.ts';

interface Row {
  node: HTMLElement;
  /** Its id and address ride along unseen. */
  holder: Pick<CompanyHolder, 'id' | 'address'>;
  fields: Record<'name' | 'email' | 'shares', HTMLInputElement>;
  /** What the register last said. */
  shown: string;
}

const textOf = ({ fields: { name, email, shares } }: Row): string => JSON.stringify([name.value, email.value, shares.value]);

export interface HolderRows {
  node: HTMLElement;
  show(holders: readonly CompanyHolder[], locked: boolean): void;
  add(): void;
  companyHolderValues(): CompanyHolder[];
  /** These rows were kept, in this order; what was typed in one since stays. */
  sent(rows: readonly CompanyHolder[], kept: readonly CompanyHolder[]): void;
}

export function holderRows(): HolderRows {
  const node = h('div', { class: 'company-holders' });
  let rows: Row[] = [];
  /** Shareholders that were taken out and are still on the register. */
  const removed = new Set<string>();

  function companyHolderRow({ id, address, ...values }: CompanyHolder): Row {
    const input = (label: string, limits: object): HTMLInputElement =>
      h('input', { class: 'input', name: `holder${label}`, placeholder: label, 'aria-label': label, autocomplete: 'off', ...limits });
    const fields = {
      name: input('Name', { maxlength: 120 }),
      email: input('Email', { type: 'email', maxlength: 254 }),
      shares: input('Shares', { inputmode: 'numeric' }),
    };
    const remove = h('button', { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove shareholder' }, icon('i-x'));
    const row: Row = {
      node: h('div', { class: 'company-holder' }, Object.values(fields), remove),
      holder: { id, address },
      fields,
      shown: '',
    };
    remove.addEventListener('click', () => {
      if (row.holder.id) removed.add(row.holder.id);
      const next = row.node.nextElementSibling ?? row.node.previousElementSibling;
      drop(row);
      next?.querySelector('input')?.focus();
    });
    put(row, values);
    return row;
  }

  function put(row: Row, { name, email, shares }: Pick<CompanyHolder, 'name' | 'email' | 'shares'>): void {
    Object.assign(row.fields.name, { value: name });
    Object.assign(row.fields.email, { value: email });
    Object.assign(row.fields.shares, { value: shares && companyNumber(shares) });
    row.shown = textOf(row);
  }

  function drop(row: Row): void {
    rows = rows.filter((one) => one !== row);
    row.node.remove();
  }

  function append(holder: CompanyHolder): Row {
    const row = companyHolderRow(holder);
    rows.push(row);
    node.append(row.node);
    return row;
  }

  const values = ({ holder, fields: { name, email, shares } }: Row): CompanyHolder => ({
    ...holder,
    name: name.value,
    email: email.value,
    shares: shares.value,
  });
  const isFilled = ({ name, shares }: CompanyHolder): boolean => !!(name.trim() || shares.trim());

  return {
    node,
    show(holders, locked) {
      if (locked) removed.clear();
      const known = new Map(holders.map((holder) => [holder.id, holder]));
      for (const row of rows) {
        const holder = known.get(row.holder.id);
        const isTyped = !locked && textOf(row) !== row.shown;
        if (holder && !isTyped) put(row, holder);
        else if (!holder && !isTyped && (row.holder.id || locked)) drop(row);
      }
      const there = new Set(rows.map(({ holder }) => holder.id));
      for (const holder of holders) if (!there.has(holder.id) && !removed.has(holder.id)) append(holder);
      for (const row of rows) {
        for (const control of row.node.querySelectorAll('input')) control.disabled = locked;
        row.node.querySelector('button')!.hidden = locked;
      }
    },
    add: () => append({ id: '', name: '', email: '', address: '', shares: '' }).fields.name.focus(),
    companyHolderValues: () => rows.map(values).filter(isFilled),
    sent(sent, kept) {
      removed.clear();
      const filled = rows.filter((row) => isFilled(values(row)));
      sent.forEach((holder, place) => {
        const row = filled[place];
        if (!row || row.holder.id !== holder.id || !kept[place]) return;
        row.holder = kept[place];
        // The answer has drawn a new shareholder already, beside the row in which they were typed.
        for (const twin of rows.filter((one) => one !== row && one.holder.id === row.holder.id)) drop(twin);
        row.shown = JSON.stringify([holder.name, holder.email, holder.shares]);
      });
    },
  };
}
