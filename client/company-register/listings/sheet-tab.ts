// Registering a security for the exchange: its data sheet, the papers that belong to it, and the way to legal review.
import { type CompanyRecord, STEP } from '#company/rules/records.ts';
import { isEditable, type ListingBankState, type ListingRecord } from '#exchange/rules/listing-records.ts';
import { isWrittenSaved, saveFirst } from '#page/forms/written-first.ts';
import { type Children, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { changeOnce, newRecord, readAgain } from '../api.ts';
import { field, formOf, grid } from '../fields.ts';
import { changedValues, valuesOf } from '../form-values.ts';
import { COMPANY, corporate, LISTINGS, page, reading, render, showRecord } from '../page.ts';
import { act, actAndDraw, chip, day, failed, lineOf, loading, note, SAVED, say, sayDone, stillSays, table } from '../parts.ts';
import { draftKey } from '../rules/drafts.ts';
import { sheet, sheets } from '../sheets.ts';
import { shownRecord } from '../shown-record.ts';
import { type TabRead, tabRead } from '../tab-reads.ts';
import { currencyIcon, delivery, documents, forgetFiles, requireFilesSent, smartContract, type Work } from './attachments.ts';
import { greenLink, leaveGreenLink } from './green-link.ts';

const listings: TabRead<ListingBankState> = tabRead(LISTINGS);
const SENT = 'Sent to legal review.';
const NOTHING: ListingBankState = { mine: [], review: [], role: { counsel: false, admin: false }, admin: false };

export function renderSheet(tab: string): Children {
  const read = reading() ? NOTHING : listings.get();
  if (!read) return [loading()];
  if ('error' in read) return [failed(read.error, listings.again)];
  const kind = page.config.sheets.kinds[tab]!;
  const records = read.mine.filter((one) => one.kind === kind);
  const record = records.find(({ id }) => id === page.state.open[tab]);
  const statuses = Object.fromEntries(page.config.sheets.statuses);
  return [
    table(
      ['No.', 'Symbol', 'Name', 'Status', 'Updated', ''],
      records.map((one) => ({
        cells: [
          String(one.no),
          one.data.symbol || '—',
          one.data.name || '—',
          chip(one.status, statuses),
          day(one.updatedAt),
          h(
            'button',
            { class: 'text-button', type: 'button', 'aria-label': `Open No. ${one.no}`, onclick: () => show(tab, one.id) },
            'Open',
          ),
        ],
        current: one === record,
      })),
      'Nothing registered yet.',
      'xr-cards',
    ),
    lasting(
      `sheet ${tab} ${record?.id ?? draftKey(tab, page.state.open[tab])}`,
      [JSON.stringify(record), reading(), read.mine.length, corporate()?.companies.length],
      () => ({
        node: box(tab, kind, record, read),
      }),
    ),
  ];
}

const show = (tab: string, id: string): void =>
  showRecord(tab, id, () => {
    leaveGreenLink();
    say(lineOf(tab), '');
    forgetFiles(tab);
  });

function box(tab: string, kind: string, record: ListingRecord | undefined, state: ListingBankState): HTMLElement {
  const { sheets: settings, tabs } = page.config;
  const template = settings.templates[kind] ?? [];
  const fields = template.flatMap((section) => section.fields);
  const isOpen = !reading() && (!record || isEditable(record.status));
  const line = lineOf(tab);
  const values = record?.data ?? (reading() ? settings.demo[tab] : undefined) ?? settings.standards[kind] ?? {};
  const form = formOf(
    'xr-form',
    sheets(
      ...template.map(({ title, fields: own }) =>
        sheet(title, grid(own.map((definition) => field(definition, values[definition.key], { disabled: !isOpen, auto: record?.auto })))),
      ),
    ),
  );
  const shown = shownRecord(tab, LISTINGS, listings, record);
  if (shown.request) form.append(shown.request);
  const written = (): object => ({ kind, data: record ? changedValues(form, fields) : valuesOf(form, fields) });
  const save = (): Promise<void> => shown.save(written());
  if (record)
    saveFirst(record.id, async () => {
      if (isOpen && form.isConnected && Object.keys(changedValues(form, fields)).length > 0) await save();
      return true;
    });
  const work: Work = {
    tab,
    record,
    line,
    isOpen,
    isAdmin: state.admin,
    save,
    send: shown.send,
    press: (label, look, does, isDone = shown.isMade) => actAndDraw(label, look, line, does, shown.about, isDone),
  };
  // Counsel has decided.
  if (record?.status !== 'review' && stillSays(line, SENT)) say(line, '');
  const returned = record?.status === 'returned' && record.history.findLast(({ action }) => action === 'returned')?.note;
  const tabLabel = tabs.find(([key]) => key === tab)?.[1] ?? '';
  return h(
    'section',
    { class: 'panel xr-box' },
    h(
      'header',
      {},
      h('h2', {}, record ? [`No. ${record.no}`, record.data.symbol].filter(Boolean).join(' · ') : tabLabel),
      record && chip(record.status, Object.fromEntries(settings.statuses)),
      record && h('button', { class: 'button', type: 'button', onclick: () => show(tab, newRecord(tab)) }, '+ New'),
    ),
    returned && note(`Counsel: ${returned}`),
    anotherSecurity(tab, kind, state, line),
    shown.closing(form),
    shown.closing(documents(work)),
    kind === 'token' && shown.closing(currencyIcon(work)),
    settings.contractKinds.includes(kind) && shown.closing(smartContract(work)),
    settings.deliveryKinds.includes(kind) && shown.closing(delivery(work, settings.demo.delivery?.[tab])),
    greenLink(record, { line, about: shown.about, send: shown.send }),
    (isOpen || reading()) &&
      shown.closing(
        h(
          'div',
          { class: 'xr-do' },
          work.press('Save', '', async () => {
            await save();
            sayDone(line, shown.about() + SAVED);
          }),
          work.press(
            'Send to legal review',
            'primary',
            async () => {
              requireFilesSent(tab);
              await shown.submit(written());
              say(line, shown.about() + SENT);
            },
            shown.isSubmitted,
          ),
        ),
      ),
    line,
  );
}

let isRegisterAsked = false;
/** The member's companies that a security can be issued for; the register is asked once. */
function registerCompanies(): CompanyRecord[] {
  if (!page.state.corporate && !isRegisterAsked) void readAgain();
  isRegisterAsked = true;
  return (corporate()?.companies ?? []).filter(({ formation, steps }) => formation || steps[STEP.data]?.done);
}

function anotherSecurity(tab: string, kind: string, { mine }: ListingBankState, line: HTMLElement): HTMLElement {
  const companies = reading() ? [] : registerCompanies();
  const choice = h(
    'select',
    { class: 'input', 'aria-label': 'Reuse registered company', 'data-unkept': '' },
    h('option', { value: '' }, 'Select an existing company registration'),
    companies.length > 0 &&
      h(
        'optgroup',
        { label: 'Corporate register' },
        companies.map(({ id, no, data }) => h('option', { value: `company:${id}` }, `${data.issuer || 'Company'} · ${no}`)),
      ),
    mine.map(({ id, no, data }) => h('option', { value: `record:${id}` }, `${data.issuer || 'Company'} · No. ${no}`)),
  );
  const create = act('Create from company', '', line, async () => {
    const [from, id = ''] = choice.value.split(/:(.*)/s);
    if (!from) throw new Error('Select a company registration');
    const isUntouched = untouched();
    page.drafts?.capture();
    await page.drafts?.flush();
    // The new security takes over what is saved.
    if (!(await isWrittenSaved(id))) return;
    const address = from === 'company' ? `${COMPANY}/${encodeURIComponent(id)}/sheet` : `${LISTINGS}/${encodeURIComponent(id)}/duplicate`;
    const answer = await listings.change(() => changeOnce<ListingBankState>(address, { kind }));
    if (isUntouched()) show(tab, answer.open ?? '');
    else {
      say(line, 'The new security stands in the list.');
      render();
    }
  });
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Issue another security'),
    note('Reuse company details and uploaded company documents. The new security has its own identifiers, documents and legal review.'),
    h('div', { class: 'xr-actions' }, choice, create),
  );
}
