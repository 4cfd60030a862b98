// The beneficial owners of an application while somebody changes them. What is written is measured against what the register had when that
// began; what others save meanwhile comes in around it.
import type { CompanyHolder } from '#company/rules/records.ts';
import { newId } from '#page/rules/new-id.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { keptList } from './kept-fields.ts';
import { cardRow, type KeptOwner, newOwnerRow, type OwnerRow, savedRow } from './owner-rows.ts';
import type { IncubatorCard } from './rules/cards.ts';

/** The rows as somebody changed them, with the owners that were there when they began. */
interface KeptOwners {
  seen: CompanyHolder[];
  rows: KeptOwner[];
}

interface OwnerList {
  node: HTMLElement;
  /** In which the draft of the step keeps the rows; empty while they are as the register has them. */
  field: HTMLInputElement;
  count(): number;
  add(owner: KeptOwner): void;
  /** What was changed: the owners that were there, and those that stand in the rows. */
  changes(): { before: CompanyHolder[]; after: object[] };
  /** Called at the press of Save; gives what takes the owners as they were saved. */
  asSent(): (saved: CompanyHolder[]) => void;
  /** What the register and the address book have by now. */
  show(holders: CompanyHolder[], cards: readonly IncubatorCard[]): void;
}

export function ownerList(holders: CompanyHolder[], known: readonly IncubatorCard[]): OwnerList {
  let saved = holders;
  let cards = known;
  const cardsNow = (): readonly IncubatorCard[] => cards;
  let seen = saved;
  let listed: OwnerRow[] = [];
  const node = h('div', { class: 'xr-owners', 'data-unkept': '' });
  const kept = keptList<KeptOwners>('owners', (written) => {
    if (!written) return drawSaved();
    seen = written.seen;
    put(written.rows.map(rowOf));
    drawOthers();
  });
  const changed = (): void => {
    const isSeen = listed.length === seen.length && listed.every((row, place) => isSame(row.owner(), seen[place]));
    kept.keep(isSeen ? undefined : { seen, rows: listed.map((row) => row.kept()) });
  };
  for (const type of ['input', 'change']) node.addEventListener(type, changed);

  const remove = (gone: Element): void => {
    const next = gone.nextElementSibling ?? gone.previousElementSibling;
    listed = listed.filter((row) => row.node !== gone);
    gone.remove();
    changed();
    (next ?? node.closest('.xr-step'))?.querySelector<HTMLElement>('.icon-button, .xr-add > button')?.focus();
  };
  const put = (next: OwnerRow[]): void => {
    listed = next;
    for (const row of listed) row.node.dataset.key ??= newId();
    fill(
      node,
      listed.map((row) => row.node),
    );
  };
  const drawSaved = (): void => {
    seen = saved;
    put(seen.map((holder) => savedRow(cardsNow, holder, remove)));
  };
  const rowOf = (owner: KeptOwner): OwnerRow => {
    const before = seen.find(({ id }) => id === owner.id);
    if (owner.chosen) return cardRow(cardsNow, owner, remove, before);
    if (!before) return newOwnerRow(owner, remove);
    // Drafts were once kept without noticing that the owner was saved meanwhile.
    const isThem = before.name === owner.typed?.holderName?.trim() && before.email === (owner.typed?.holderEmail ?? '').trim();
    return isThem ? savedRow(cardsNow, { ...before, shares: owner.shares }, remove) : newOwnerRow({ ...owner, id: newId() }, remove);
  };
  /** Others have changed the owners while somebody writes here: what is written stays, and is measured against what was seen. */
  const drawOthers = (): void => {
    const rowsById = new Map(listed.map((row) => [row.kept().id, row]));
    const seenById = new Map(seen.map((holder) => [holder.id, holder]));
    const isWritten = (row: OwnerRow | undefined, was: CompanyHolder): boolean => !isSame(row?.owner(), was);
    const all = [...saved, ...seen.filter(({ id }) => !saved.some((holder) => holder.id === id))];
    const next = all.flatMap((holder) => {
      const [row, was] = [rowsById.get(holder.id), seenById.get(holder.id)];
      rowsById.delete(holder.id);
      if (was && isWritten(row, was)) return [{ was, row }];
      if (!saved.includes(holder)) return [];
      return [{ was: holder, row: row && isSame(was, holder) ? row : savedRow(cardsNow, holder, remove) }];
    });
    seen = next.map(({ was }) => was);
    put([...next.flatMap(({ row }) => row ?? []), ...rowsById.values()]);
    changed();
  };

  drawSaved();
  return {
    node,
    field: kept.field,
    count: () => listed.length,
    add(owner) {
      const row = rowOf(owner);
      listed.push(row);
      node.append(row.node);
      changed();
      row.node.querySelector<HTMLElement>('input:not([type=hidden])')?.focus();
    },
    changes: () => ({ before: seen, after: listed.flatMap((row) => row.owner() ?? []) }),
    asSent() {
      const sent = kept.field.value;
      const sentRows = listed.map((row) => ({ row, as: row.kept() }));
      return (answered) => {
        saved = answered;
        if (kept.field.value === sent && !node.contains(document.activeElement)) {
          kept.keep(undefined);
          drawSaved();
          return;
        }
        // Somebody went on writing: it goes on from what was saved, in the same fields.
        for (const { row, as } of sentRows) {
          const holder = saved.find(({ id }) => id === as.id);
          if (holder) row.taken(holder, as);
        }
        seen = saved;
        changed();
      };
    },
    show(now, others) {
      const isOther = !isSame(now, saved);
      saved = now;
      cards = others;
      if (isOther && kept.field.value) drawOthers();
      else if (isOther) drawSaved();
      // Whoever still reads that no card was found sees the one that has come since.
      node.querySelector('.who[aria-expanded=true]:has(~ .xr-found > p)')?.dispatchEvent(new Event('focus'));
    },
  };
}
