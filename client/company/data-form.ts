// The company's data and its shareholders: the form of a new company, and of one that is there.
import { setLoading } from '#page/set-loading.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { companyCall } from './calls.ts';
import { type CompanyField, companyField } from './fields.ts';
import { holderRows } from './holders.ts';
import { companyNumber } from './rules/numbers.ts';
import type { CompanyRecord, CorporateState } from './rules/records.ts';
import { isFieldFixed, isFixed } from './rules/steps.ts';
import { type Section, say } from './section.ts';

const NEW_COMPANY: Record<string, string> = {
  institutionType: 'Limited company',
  institutionStatus: 'Active',
  currency: 'EUR',
  shareType: 'Ordinary shares',
};

export function companyForm(): Section {
  const holders = holderRows();
  const held = h('p', { class: 'company-note' });
  const groups = h('div', { class: 'company-groups' });
  const add = h('button', { class: 'button', type: 'button', onclick: holders.add }, icon('i-plus'), 'Shareholder');
  const save = h('button', { class: 'button primary', type: 'submit' }, 'Save');
  const owners = h('fieldset', { class: 'company-group company-wide' }, h('legend', {}, 'Shareholders'), held, holders.node, add);
  const node = h('form', { class: 'kyc-step company-form', 'aria-label': 'Company data' }, groups, h('div', { class: 'actions' }, save));

  const fields: CompanyField[] = [];
  let shown: CompanyRecord | undefined;

  function build(state: CorporateState): void {
    const sections = state.sections.map(({ title, fields: definitions }) => {
      const built = definitions.map((definition) => companyField(definition, state));
      fields.push(...built);
      const cells = h(
        'div',
        { class: 'company-fields' },
        built.map((field) => field.node),
      );
      return h('fieldset', { class: 'company-group' }, h('legend', {}, title), cells);
    });
    groups.replaceChildren(...sections, owners);
  }

  function show(company: CompanyRecord | undefined, state: CorporateState): void {
    if (fields.length === 0) build(state);
    shown = company;
    const data = company?.data ?? NEW_COMPANY;
    const fixed = !!company && isFixed(company);
    for (const field of fields) field.show(data[field.key] ?? '', !!company && isFieldFixed(company, field.key));
    holders.show(company?.holders ?? [], fixed);
    say(held, company ? `${companyNumber(company.held)} of ${companyNumber(company.data.shares)} shares held` : '');
    add.hidden = fixed;
    save.hidden = fixed;
    // Whoever has a company comes for its books more often.
    save.classList.toggle('primary', !company);
  }

  async function submit(event: Event): Promise<void> {
    event.preventDefault();
    const company = shown;
    // A locked field is the register's alone.
    const named = new Map(Array.from(new FormData(node), ([name, value]) => [name, String(value)]));
    const data = Object.fromEntries(fields.filter(({ key }) => named.has(key)).map((field) => [field.key, field.value()]));
    const sent = holders.companyHolderValues();
    setLoading(save, true);
    const state = await companyCall(company ? `/${encodeURIComponent(company.id)}` : '', { data, holders: sent }, company ? 'PUT' : 'POST');
    setLoading(save, false);
    if (!state) return;
    const saved = state.companies.find(({ id }) => id === (company?.id ?? state.created));
    for (const field of fields) if (field.key in data) field.sent(data[field.key]!);
    if (saved) {
      holders.sent(sent, saved.holders);
      show(saved, state);
    }
    toast('Saved');
  }
  node.addEventListener('submit', (event) => void submit(event));
  return { node, show };
}
