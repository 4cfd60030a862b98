// The company's data and its shareholders: the form of a new company, and of one that is there.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { saveChanges } from '#page/forms/save-changes.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { saveFirst, saveInTurn } from '#page/forms/written-first.ts';
import { afterSave } from '#page/rules/entry-edits.ts';
import { state as page } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { changeRegister } from './calls.ts';
import { type CompanyField, companyField } from './fields.ts';
import { companyHolders } from './holders.ts';
import { companyWords } from './rules/company-words.ts';
import { editedHolders, type HolderEdits, keptHolder } from './rules/holders.ts';
import { requestOf } from './rules/new-company.ts';
import { companyNumber } from './rules/numbers.ts';
import type { CompanyRecord, CorporateState, FormSection } from './rules/records.ts';
import { isFieldFixed, isFixed } from './rules/steps.ts';
import { type Section, say } from './section.ts';

const NEW_COMPANY: Record<string, string> = {
  institutionType: 'Limited company',
  institutionStatus: 'Active',
  currency: 'EUR',
  shareType: 'Ordinary shares',
};

/** What was typed and is not saved, beside what the register had when that began. */
interface Typed {
  data: [key: string, typed: string, seen: string][];
  holders: HolderEdits;
  /** Of a new company, which may have been made without an answer. */
  requestId: string;
}
/** Several people may use one tab. */
const placeOf = (company: CompanyRecord | undefined): string => `zunt-company-typed:${page.identity?.id} ${company?.id ?? ''}`;

type Sent = readonly { field: CompanyField; value: string }[];

const valuesOf = (sent: Sent): Record<string, string> => Object.fromEntries(sent.map(({ field, value }) => [field.key, value]));

let founding: Promise<unknown> | undefined;
/** The new company that is on its way to the register, if there is one. */
export const companyOnItsWay = (): Promise<unknown> | undefined => founding;

async function found(sent: Sent, edits: HolderEdits, requestId: string): Promise<CorporateState> {
  const answer = changeRegister('', { data: valuesOf(sent), holders: editedHolders(edits).after, requestId });
  founding = answer.catch(() => {});
  try {
    return await answer;
  } finally {
    founding = undefined;
  }
}

/** Says what was changed, so that another window's work stays. Nothing when the person goes back to look. */
function change(
  { id }: CompanyRecord,
  sections: readonly FormSection[],
  sent: Sent,
  edits: HolderEdits,
): Promise<CorporateState | undefined> {
  const { before, after } = editedHolders(edits);
  const seen = Object.fromEntries(sent.map(({ field }) => [field.key, field.seen()]));
  return saveChanges(
    { before: { data: seen, holders: before }, after: { data: valuesOf(sent), holders: after } },
    (changes) => changeRegister(`/${encodeURIComponent(id)}`, { changes }, 'PUT'),
    companyWords(sections, before, companyNumber),
  );
}

export function companyForm(): Section {
  const holders = companyHolders(() => shown?.id ?? '');
  const held = h('p', { class: 'company-note' });
  const groups = h('div', { class: 'company-groups' });
  const add = h('button', { class: 'button', type: 'button', onclick: holders.add }, icon('i-plus'), 'Shareholder');
  const save = h('button', { class: 'button primary', type: 'submit' }, 'Save');
  const owners = h('fieldset', { class: 'company-group company-wide' }, h('legend', {}, 'Shareholders'), held, holders.node, add);
  const look = { class: 'kyc-step company-form', 'aria-label': 'Company data', 'data-unsaved-ignore': '' };
  const node = h('form', look, groups, h('div', { class: 'actions' }, save));

  const fields: CompanyField[] = [];
  let sections: readonly FormSection[] = [];
  let shown: CompanyRecord | undefined;
  let companies: readonly CompanyRecord[] = [];
  let requestId = '';

  function build(state: CorporateState): void {
    sections = state.sections;
    const groupsOf = sections.map(({ title, fields: definitions }) => {
      const built = definitions.map((definition) => companyField(definition, state));
      fields.push(...built);
      const cells = h(
        'div',
        { class: 'company-fields' },
        built.map((field) => field.node),
      );
      return h('fieldset', { class: 'company-group' }, h('legend', {}, title), cells);
    });
    groups.replaceChildren(...groupsOf, owners);
  }

  function typed(): Typed | undefined {
    const data = fields.map((field): Typed['data'][number] => [field.key, field.value(), field.seen()]);
    const changed = data.filter(([, value, seen]) => value !== seen);
    const edits = holders.edits();
    return changed.length + Object.keys(edits).length > 0 ? { data: changed, holders: edits, requestId } : undefined;
  }

  /** What an earlier page of this tab kept stands there again, and from now on this one keeps it. */
  function takeUp(): void {
    const left = recallForTab(placeOf(shown));
    if (left) {
      const kept: Typed = JSON.parse(left);
      for (const [key, value, seen] of kept.data) fields.find((field) => field.key === key)?.takeUp(value, seen);
      holders.take(kept.holders);
      requestId = kept.requestId;
    }
    unfinished({
      keep() {
        const written = typed();
        rememberForTab(placeOf(shown), written && JSON.stringify(written));
      },
      isAtRisk: () => !!typed() && recallForTab(placeOf(shown)) === null,
      endsWithTab: () => !!typed(),
    });
  }

  function show(company: CompanyRecord | undefined, state: CorporateState): void {
    shown = company;
    if (company) saveFirst(company.id, async () => !typed() || (node.reportValidity() && submit()));
    if (fields.length === 0) {
      build(state);
      takeUp();
    }
    companies = state.companies;
    const data = company?.data ?? NEW_COMPANY;
    const fixed = !!company && isFixed(company);
    for (const field of fields) field.show(data[field.key] ?? '', !!company && isFieldFixed(company, field.key));
    holders.show(company?.holderCount ?? 0, company?.holders ?? [], fixed);
    say(held, company ? `${companyNumber(company.held)} of ${companyNumber(company.data.shares)} shares held` : '');
    add.hidden = fixed;
    save.hidden = fixed;
    // Whoever has a company comes for its books more often.
    save.classList.toggle('primary', !company);
  }

  async function submit(): Promise<boolean> {
    // A locked field is the register's alone.
    const open = new Set(new FormData(node).keys());
    const sent = fields.filter(({ key }) => open.has(key)).map((field) => ({ field, value: field.value() }));
    const edits = holders.edits();
    if (!shown) requestId = requestOf(requestId, valuesOf(sent).issuer, companies);
    const place = placeOf(shown);
    setLoading(save, true);
    try {
      const state = await (shown ? change(shown, sections, sent, edits) : found(sent, edits, requestId));
      if (!state) return false;
      rememberForTab(place, undefined);
      const saved = state.companies.find(({ id }) => id === (shown?.id ?? state.created));
      holders.take(afterSave(holders.edits(), edits, keptHolder));
      for (const { field, value } of sent) field.sent(value, saved?.data[field.key] ?? value);
      if (saved) show(saved, state);
      toast('Saved');
      return true;
    } catch (failure) {
      toast((failure as Error).message, 'error');
      sayRefusal(node, failure);
      return false;
    } finally {
      setLoading(save, false);
    }
  }

  node.addEventListener('submit', (event) => {
    event.preventDefault();
    void (shown ? saveInTurn(shown.id, submit) : submit());
  });
  return { node, show: ({ company, state }) => show(company, state) };
}
