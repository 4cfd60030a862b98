// The third step of the company road: the share capital, and who owns it.
import { CAPITAL_KEYS, picked } from '#company/rules/application-fields.ts';
import { companyWords } from '#company/rules/company-words.ts';
import type { CompanyApplication, CompanyHolder, CorporateState } from '#company/rules/records.ts';
import { closing } from '#page/closed-meanwhile.ts';
import { newId } from '#page/rules/new-id.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { saveChanges } from '#page/save-changes.ts';
import { saveFirst, saveInTurn } from '#page/written-first.ts';
import { fill, lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api, keep } from './api.ts';
import { incubator } from './contacts.ts';
import { changedValues, field, formOf, grid, seenValues, showValues, valuesOf } from './fields.ts';
import { keptList } from './kept-fields.ts';
import { cardRow, emptyCard, emptyPerson, type KeptOwner, newOwnerRow, type OwnerRow, savedRow } from './owner-rows.ts';
import { page, render } from './page.ts';
import { act, failed, loading, note, say } from './parts.ts';
import type { IncubatorCard } from './rules/cards.ts';
import { grouped } from './rules/numbers.ts';
import { fieldsOf } from './rules/road.ts';
import { sheet, sheets } from './sheets.ts';

const NEW_CAPITAL: Record<string, string> = { currency: 'CHF', nominal: '0', shareType: 'Ordinary shares' };
/** The register has none of it yet. */
const NO_CAPITAL = picked({}, CAPITAL_KEYS);

/** The rows as somebody changed them, with the owners that were there when they began. */
interface KeptOwners {
  seen: CompanyHolder[];
  rows: KeptOwner[];
}

interface Shown {
  application: CompanyApplication;
  cards: readonly IncubatorCard[];
  /** The address book could not be read. */
  isFailed: boolean;
}

export function ownersPart(application: CompanyApplication, register: CorporateState, line: HTMLElement, path: string): HTMLElement {
  const { answer, error } = incubator.now();
  const cards = answer?.contacts ?? (error ? [] : undefined);
  if (!cards) return h('section', { class: 'xr-step' }, h('h3', {}, 'Shares and beneficial owners'), loading());
  const shown = { application, cards, isFailed: !answer };
  return lasting<Shown>(`owners-${application.id}`, [], () => buildOwners(shown, register, line, path), shown);
}

function buildOwners(first: Shown, register: CorporateState, line: HTMLElement, path: string): Part<Shown> {
  let { application, cards } = first;
  const capitalFields = fieldsOf(register.sections, CAPITAL_KEYS);
  const capital: Record<string, string> = application.capital ?? NEW_CAPITAL;
  const form = formOf(
    'xr-form xr-capital',
    sheets(sheet('Share capital', grid(capitalFields.map((definition) => field(definition, capital[definition.key]))))),
  );

  let seen = application.holders;
  let listed: OwnerRow[] = [];
  const rows = h('div', { class: 'xr-owners', 'data-unkept': '' });
  const kept = keptList<KeptOwners>('owners', (written) => {
    if (!written) return drawSaved();
    drawRows(written);
    drawOthers(application.holders);
  });
  const written = (): KeptOwners => ({ seen, rows: listed.map((row) => row.kept()) });
  const changed = (): void => {
    const isSeen = listed.length === seen.length && listed.every((row, place) => isSame(row.owner(), seen[place]));
    kept.keep(isSeen ? undefined : written());
  };
  for (const type of ['input', 'change']) rows.addEventListener(type, changed);

  const remove = (node: Element): void => {
    const next = node.nextElementSibling ?? node.previousElementSibling;
    listed = listed.filter((row) => row.node !== node);
    node.remove();
    changed();
    (next ?? part).querySelector<HTMLElement>('.icon-button, .xr-add > button')?.focus();
  };
  const put = (next: OwnerRow[]): void => {
    listed = next;
    for (const { node } of listed) node.dataset.key ??= newId();
    fill(
      rows,
      listed.map(({ node }) => node),
    );
  };
  const drawSaved = (): void => {
    seen = application.holders;
    put(seen.map((holder) => savedRow(cards, holder, remove)));
  };
  const rowOf = (owner: KeptOwner): OwnerRow => {
    const saved = seen.find(({ id }) => id === owner.id);
    if (owner.chosen) return cardRow(cards, owner, remove, saved);
    if (!saved) return newOwnerRow(owner, remove);
    // Drafts were once kept without noticing that the owner was saved meanwhile.
    const isThem = saved.name === owner.typed?.holderName?.trim() && saved.email === (owner.typed?.holderEmail ?? '').trim();
    return isThem ? savedRow(cards, { ...saved, shares: owner.shares }, remove) : newOwnerRow({ ...owner, id: newId() }, remove);
  };
  const drawRows = (all: KeptOwners): void => {
    seen = all.seen;
    put(all.rows.map(rowOf));
  };
  /** Others have changed the owners while somebody writes here: what is written stays, and is measured against what was seen. */
  const drawOthers = (holders: readonly CompanyHolder[]): void => {
    const rowsById = new Map(listed.map((row) => [row.kept().id, row]));
    const seenById = new Map(seen.map((holder) => [holder.id, holder]));
    const isWritten = (row: OwnerRow | undefined, was: CompanyHolder): boolean => !isSame(row?.owner(), was);
    const all = [...holders, ...seen.filter(({ id }) => !holders.some((holder) => holder.id === id))];
    const next = all.flatMap((holder) => {
      const [row, was] = [rowsById.get(holder.id), seenById.get(holder.id)];
      rowsById.delete(holder.id);
      if (was && isWritten(row, was)) return [{ was, row }];
      if (!holders.includes(holder)) return [];
      return [{ was: holder, row: row && isSame(was, holder) ? row : savedRow(cards, holder, remove) }];
    });
    seen = next.map(({ was }) => was);
    put([...next.flatMap(({ row }) => row ?? []), ...rowsById.values()]);
    changed();
  };
  const add = (owner: KeptOwner): void => {
    const most = register.formation.maxFounders;
    if (listed.length >= most) {
      say(line, `At most ${most} beneficial owners`, true);
      return;
    }
    const row = rowOf(owner);
    listed.push(row);
    rows.append(row.node);
    changed();
    row.node.querySelector<HTMLElement>('input:not([type=hidden])')?.focus();
  };
  const adding = (label: string, make: () => KeptOwner): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => add(make()) }, icon('i-plus'), label);

  const send = async (): Promise<boolean> => {
    const values = valuesOf(form, capitalFields);
    const before = { capital: application.capital ? seenValues(form, capitalFields) : NO_CAPITAL, holders: seen };
    const sent = kept.field.value;
    const sentRows = listed.map((row) => ({ row, as: row.kept() }));
    const answer = await saveChanges(
      { before, after: { capital: values, holders: listed.flatMap((row) => row.owner() ?? []) } },
      (changes) => keep(() => api<CorporateState>(path, { changes }, 'PUT')),
      companyWords(register.sections, seen, grouped),
    );
    const saved = answer?.applications.find(({ id }) => id === application.id);
    if (!saved) return false;
    // New owners stand in the address book from now on.
    incubator.outdate();
    page.drafts?.leave();
    application = saved;
    showValues(form, capitalFields, { ...saved.capital }, values);
    if (kept.field.value === sent && !rows.contains(document.activeElement)) {
      kept.keep(undefined);
      drawSaved();
    } else {
      // Somebody went on writing: it goes on from what was saved, in the same fields.
      for (const { row, as } of sentRows) {
        const holder = saved.holders.find(({ id }) => id === as.id);
        if (holder) row.taken(holder, as);
      }
      seen = saved.holders;
      changed();
    }
    render();
    return true;
  };
  saveFirst(application.id, async () => {
    const isWritten = !!kept.field.value || Object.keys(changedValues(form, capitalFields)).length > 0;
    return !isWritten || send();
  });
  const unread = failed('Your Vadozud Evereravo could not be read.', incubator.again);
  const save = act('Save', 'primary', line, () => saveInTurn(application.id, send));
  const part = h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Shares and beneficial owners'),
    h(
      'div',
      { class: 'xr-owning' },
      form,
      h(
        'div',
        {},
        note(
          'Each beneficial owner chosen from your Vadozud Evereravo - or registered here, and so into your Vadozud Evereravo. Together they hold all the shares.',
        ),
        unread,
        kept.field,
        rows,
        h('div', { class: 'xr-add' }, adding('From the Vadozud Evereravo', emptyCard), adding('Register a new owner', emptyPerson)),
      ),
    ),
    h('div', { class: 'xr-do' }, save),
  );
  drawSaved();
  closing(application.id, part);
  return {
    node: part,
    show(now) {
      const isOther = JSON.stringify(now.application.holders) !== JSON.stringify(application.holders);
      ({ application, cards } = now);
      unread.hidden = !now.isFailed;
      save.textContent = application.no ? 'Save again' : 'Save';
      save.classList.toggle('primary', !application.no);
      if (application.capital) showValues(form, capitalFields, application.capital);
      if (isOther && kept.field.value) drawOthers(application.holders);
      else if (isOther) drawSaved();
    },
  };
}
