// Registering a security for the exchange: its data sheet, the papers that belong to it, and the way to legal review.
import { type CompanyRecord, STEP } from '#company/rules/records.ts';
import { isEditable, type ListingBankState, type ListingRecord } from '#exchange/rules/listing-records.ts';
import { fileBase64, fileList } from '#page/file-data.ts';
import { mayRetry } from '#page/retry.ts';
import { isWrittenSaved, saveFirst } from '#page/written-first.ts';
import { type Children, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { untouched } from '#windows/frames.ts';
import { api, changeOnce, newRecord, readAgain } from '../api.ts';
import { changedValues, field, formOf, grid, valuesOf } from '../fields.ts';
import { COMPANY, corporate, LISTINGS, page, reading, render } from '../page.ts';
import { act, actAndDraw, chip, day, failed, lineOf, loading, note, say, sayMeanwhile, table } from '../parts.ts';
import { projectFile } from '../project-file.ts';
import { draftKey } from '../rules/drafts.ts';
import { sheet, sheets } from '../sheets.ts';
import { shownRecord } from '../shown-record.ts';
import { type TabRead, tabRead } from '../tab-reads.ts';

const listings: TabRead<ListingBankState> = tabRead(LISTINGS);
const NOTHING: ListingBankState = { mine: [], review: [], role: { counsel: false, admin: false }, admin: false };

const LARGEST_PDF = 15 * 1024 * 1024;
const LARGEST_ICON = 2 * 1024 * 1024;
const GROUPS = [
  ['company', 'Company documents'],
  ['security', 'Security documents'],
] as const;

/** By tab and group, what was chosen and has not gone: it stays chosen, though the box is drawn anew. */
const unsent = new Map<string, Map<string, readonly File[]>>();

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

/** A file field that keeps what was chosen until `sent` says that it has gone. */
function unsentFile(tab: string, group: string, input: HTMLInputElement): { sent(left?: readonly File[]): void } {
  const left = unsent.get(tab) ?? new Map<string, readonly File[]>();
  unsent.set(tab, left);
  input.files = fileList(left.get(group) ?? []);
  input.addEventListener('change', () => left.set(group, [...(input.files ?? [])]));
  return { sent: (rest = []) => void left.set(group, rest) };
}

function show(tab: string, id: string): void {
  leaveRefused();
  say(lineOf(tab), '');
  unsent.delete(tab);
  page.state.open[tab] = id;
  render();
}

/** What every part of the box needs to send something of it. */
interface Work {
  tab: string;
  record: ListingRecord | undefined;
  line: HTMLElement;
  isOpen: boolean;
  isAdmin: boolean;
  /** Before something is added: so there is a record to which it belongs. */
  save(): Promise<void>;
  send(path: string, body: object, method?: string): Promise<unknown>;
  /** A button of this record, whose box is drawn anew with it. */
  press(label: string, look: string, work: () => Promise<unknown>, isDone?: () => boolean): HTMLButtonElement;
}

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
  const own = shownRecord(tab, LISTINGS, listings, record);
  if (own.request) form.append(own.request);
  const written = (): object => ({ kind, data: record ? changedValues(form, fields) : valuesOf(form, fields) });
  const save = (): Promise<void> => own.save(written());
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
    send: own.send,
    press: (label, look, does, isDone) => actAndDraw(label, look, line, does, own.about, isDone),
  };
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
    own.closing(form),
    own.closing(documents(work)),
    kind === 'token' && own.closing(currencyIcon(work)),
    settings.contractKinds.includes(kind) && own.closing(smartContract(work)),
    settings.deliveryKinds.includes(kind) && own.closing(delivery(work, settings.demo.delivery?.[tab])),
    greenLink(work, own.about),
    (isOpen || reading()) &&
      own.closing(
        h(
          'div',
          { class: 'xr-do' },
          work.press('Save', '', save),
          work.press(
            'Send to legal review',
            'primary',
            async () => {
              const waits = [...(unsent.get(tab) ?? [])].filter(([, files]) => files.length > 0).map(([group]) => group);
              if (waits.some((group) => group !== 'product')) throw new Error('Upload the chosen files first');
              if (waits.length > 0) throw new Error('Write the contract first: the product document goes with it');
              await own.submit(written());
            },
            own.isSubmitted,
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

function documents({ tab, record, isOpen, isAdmin, save, send, press }: Work): HTMLElement {
  const upload = (group: string, title: string): HTMLElement => {
    const input = h('input', { type: 'file', accept: 'application/pdf', multiple: true, 'aria-label': title });
    const kept = unsentFile(tab, group, input);
    const button = press(`Upload ${title.toLowerCase()}`, '', async () => {
      const files = [...(input.files ?? [])];
      if (files.length === 0) throw new Error('Choose at least one PDF');
      if (files.some(({ size }) => size > LARGEST_PDF)) throw new Error('At most 15 MB per PDF');
      const read = await Promise.all(files.map(fileBase64)).catch(() => {
        throw new Error('The file could not be read');
      });
      await save();
      for (const [place, file] of files.entries()) {
        await send('files', { group, name: file.name, contentBase64: read[place] });
        kept.sent(files.slice(place + 1));
      }
    });
    return h('div', { class: 'xr-actions' }, input, button);
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Registration documents'),
    GROUPS.map(([group, title]) =>
      h(
        'div',
        { class: 'xr-files' },
        h('strong', {}, title),
        (record?.files ?? [])
          .filter((file) => file.group === group)
          .map(({ id, name, href }) =>
            h(
              'span',
              {},
              h('a', { class: 'button', href, target: '_blank' }, name),
              isOpen &&
                isAdmin &&
                press('Remove', '', async () => {
                  await save();
                  await send(`files/${encodeURIComponent(id)}`, {}, 'DELETE');
                }),
            ),
          ),
        isOpen && upload(group, title),
      ),
    ),
  );
}

function currencyIcon({ tab, record, isOpen, save, send, press }: Work): HTMLElement {
  const input = h('input', { type: 'file', accept: 'image/png,image/gif', 'aria-label': 'Currency icon' });
  const kept = unsentFile(tab, 'icon', input);
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Currency icon'),
    record?.icon && h('img', { src: record.icon.href, width: 64, height: 64, alt: 'Currency icon' }),
    isOpen &&
      h(
        'div',
        { class: 'xr-actions' },
        input,
        press('Upload PNG / GIF', '', async () => {
          const [file] = input.files ?? [];
          if (!file) throw new Error('Choose a PNG or GIF');
          if (file.size > LARGEST_ICON) throw new Error('At most 2 MB for the icon');
          const contentBase64 = await fileBase64(file);
          await save();
          await send('icon', { contentBase64 });
          kept.sent();
        }),
      ),
  );
}

/** Opens and closes a text; it is read when it is opened first. */
function reader(read: () => Promise<string>, known = ''): HTMLElement {
  const text = h('pre', { class: 'xr-reader', hidden: !known }, known);
  const press = async (): Promise<void> => {
    text.hidden = !text.hidden;
    button.textContent = text.hidden ? 'Read' : 'Close';
    if (text.hidden || text.textContent) return;
    text.textContent = '…';
    text.textContent = await read().catch((failure: Error) => failure.message);
  };
  const button = h('button', { class: 'button', type: 'button', 'data-reads': '', onclick: () => void press() }, known ? 'Close' : 'Read');
  return h('div', { class: 'xr-step' }, button, text);
}

function smartContract({ record, isOpen, line, save, send, press }: Work): HTMLElement {
  const { contract, id = '' } = record ?? {};
  const read = async (): Promise<string> => {
    const { terms, code } = await api<{ terms: string; code: string }>(`${LISTINGS}/${encodeURIComponent(id)}/contract`);
    return `${terms}\n\n${code}`;
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Smart contract'),
    note(
      contract
        ? `${contract.by === 'Z.U.N.T' ? 'Drafted by Z.U.N.T' : 'The standard contract'} · ${day(contract.at)} · not deployed`
        : 'Not drafted yet.',
    ),
    isOpen &&
      press(contract ? 'Draft it again' : 'Draft the smart contract', '', async () => {
        sayMeanwhile(line, 'Z.U.N.T is drafting the smart contract…');
        await save();
        await send('contract', {});
      }),
    contract && reader(read),
  );
}

function delivery({ tab, record, isOpen, line, save, send, press }: Work, example = ''): HTMLElement {
  const { delivery: written, id = '' } = record ?? {};
  const product = h('input', { type: 'file', accept: '.pdf,.docx,.txt,application/pdf,text/plain' });
  const kept = unsentFile(tab, 'product', product);
  const words = written
    ? `${written.by === 'Z.U.N.T' ? 'Completed by Z.U.N.T' : 'The standard template'} · ${day(written.at)}`
    : reading()
      ? "The example's contract"
      : 'Not written yet.';
  const read = async (): Promise<string> => (await api<{ text: string }>(`${LISTINGS}/${encodeURIComponent(id)}/delivery-contract`)).text;
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Programmed delivery contract'),
    note(words),
    isOpen && h('label', { class: 'field' }, h('span', {}, 'Product document · PDF, Word or text'), product),
    isOpen &&
      press(written ? 'Write it again' : 'Write the contract', '', async () => {
        const document = await projectFile(product, false, 'product document');
        sayMeanwhile(line, 'Z.U.N.T is completing the contract…');
        await save();
        await send('delivery-contract', document ? { product: document } : {});
        kept.sent();
      }),
    written ? reader(read) : reading() && example && reader(async () => example, example),
  );
}

/** Certificate numbers that are still being typed, by record: the box is drawn anew with every save beside them. */
const typedNumbers = new Map<string, string>();
/** What no certificate has: whoever comes back to the record would take it for linked. */
const refusedNumbers = new Map<string, string>();
let leaveRefused = (): void => {};

function greenLink({ record, line }: Work, about: () => string): HTMLElement {
  if (!record)
    return h(
      'section',
      { class: 'xr-step' },
      note('The green certificate is issued after registration and is not required to save or submit this registration.'),
    );
  const input = h('input', {
    class: 'input',
    maxlength: 24,
    placeholder: 'QCH-year-number-letters',
    'aria-label': 'Issued green certificate number',
    value: typedNumbers.get(record.id) ?? record.data.greenNumber ?? '',
    oninput: ({ target }) => void typedNumbers.set(record.id, (target as HTMLInputElement).value),
  });
  leaveRefused = () => {
    if (refusedNumbers.get(record.id) !== input.value) return;
    input.value = record.data.greenNumber ?? '';
    // Its draft follows.
    input.dispatchEvent(new Event('input', { bubbles: true }));
    typedNumbers.delete(record.id);
  };
  const link = async (): Promise<void> => {
    const address = `${LISTINGS}/${encodeURIComponent(record.id)}/green-certificate`;
    const number = input.value;
    try {
      await listings.change(() => changeOnce<ListingBankState>(address, { number: number.trim() }));
    } catch (failure) {
      if (!mayRetry(failure)) refusedNumbers.set(record.id, number);
      throw failure;
    }
    if (typedNumbers.get(record.id) === number) typedNumbers.delete(record.id);
    render();
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Green certificate · after registration'),
    note('Registration does not require a green certificate. Link the issuer’s certificate here after it has been issued.'),
    h('div', { class: 'xr-actions' }, input, act('Link issued certificate', '', line, link, about)),
  );
}
