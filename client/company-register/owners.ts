// The third step of the company road: the share capital, and who owns it.
import { CAPITAL_KEYS, picked } from '#company/rules/application-fields.ts';
import { companyWords } from '#company/rules/company-words.ts';
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { closing } from '#page/forms/closed-meanwhile.ts';
import { saveChanges } from '#page/forms/save-changes.ts';
import { saveFirst, saveInTurn } from '#page/forms/written-first.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api, keep } from './api.ts';
import { incubator } from './contacts.ts';
import { field, formOf, grid } from './fields.ts';
import { changedValues, seenValues, showValues, valuesOf } from './form-values.ts';
import { ownerList } from './owner-list.ts';
import { emptyCard, emptyPerson, type KeptOwner } from './owner-rows.ts';
import { page, render } from './page.ts';
import { act, failed, loading, note, say } from './parts.ts';
import type { IncubatorCard } from './rules/cards.ts';
import { grouped } from './rules/numbers.ts';
import { fieldsOf } from './rules/road.ts';
import { sheet, sheets } from './sheets.ts';

const NEW_CAPITAL: Record<string, string> = { currency: 'CHF', nominal: '0', shareType: 'Ordinary shares' };
/** The register has none of it yet. */
const NO_CAPITAL = picked({}, CAPITAL_KEYS);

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
  let { application } = first;
  const capitalFields = fieldsOf(register.sections, CAPITAL_KEYS);
  const capital: Record<string, string> = application.capital ?? NEW_CAPITAL;
  const form = formOf(
    'xr-form xr-capital',
    sheets(sheet('Share capital', grid(capitalFields.map((definition) => field(definition, capital[definition.key]))))),
  );

  const owners = ownerList(application.holders, first.cards);
  const add = (owner: KeptOwner): void => {
    const most = register.formation.maxFounders;
    if (owners.count() < most) owners.add(owner);
    else say(line, `At most ${most} beneficial owners`, true);
  };
  const adding = (label: string, make: () => KeptOwner): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => add(make()) }, icon('i-plus'), label);

  const send = async (): Promise<boolean> => {
    const values = valuesOf(form, capitalFields);
    const { before, after } = owners.changes();
    const take = owners.asSent();
    const answer = await saveChanges(
      {
        before: { capital: application.capital ? seenValues(form, capitalFields) : NO_CAPITAL, holders: before },
        after: { capital: values, holders: after },
      },
      (changes) => keep(() => api<CorporateState>(path, { changes }, 'PUT')),
      companyWords(register.sections, before, grouped),
    );
    const saved = answer?.applications.find(({ id }) => id === application.id);
    if (!saved) return false;
    // New owners stand in the address book from now on.
    incubator.outdate();
    page.drafts?.leave();
    application = saved;
    showValues(form, capitalFields, { ...saved.capital }, values);
    take(saved.holders);
    render();
    return true;
  };
  saveFirst(application.id, async () => {
    const isWritten = !!owners.field.value || Object.keys(changedValues(form, capitalFields)).length > 0;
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
        owners.field,
        owners.node,
        h('div', { class: 'xr-add' }, adding('From the Vadozud Evereravo', emptyCard), adding('Register a new owner', emptyPerson)),
      ),
    ),
    h('div', { class: 'xr-do' }, save),
  );
  closing(application.id, part);
  return {
    node: part,
    show(now) {
      application = now.application;
      unread.hidden = !now.isFailed;
      save.textContent = application.no ? 'Save again' : 'Save';
      save.classList.toggle('primary', !application.no);
      if (application.capital) showValues(form, capitalFields, application.capital);
      owners.show(application.holders, now.cards);
    },
  };
}
