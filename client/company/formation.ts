// The steps that lead a company to the exchange: its board, the conversion of its shares, two proofs, the law firm and the identifiers.
import { formatDate } from '#page/format.ts';
import { setLoading } from '#page/set-loading.ts';
import { toast } from '#page/toast.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { companyCall } from './calls.ts';
import { companyUploader, drawDocuments } from './documents.ts';
import { conversionPreview } from './rules/conversion.ts';
import { companyNumber } from './rules/numbers.ts';
import { type CompanyMeeting, type CompanyRecord, type CorporateState, type Officer, STEP } from './rules/records.ts';
import { frame, ofCompany, type Section, say } from './section.ts';

const at = ({ id }: CompanyRecord, path: string): string => `/${encodeURIComponent(id)}/${path}`;
/** A step that can come again, such as papers sent once more after they came back, is known by when the company last changed. */
const takeStep = (company: CompanyRecord, path: string, body: object = {}): Promise<CorporateState | null> =>
  companyCall(at(company, path), body, 'POST', JSON.stringify([body, company.updatedAt]));
const full = (time: string | undefined): string => formatDate(time, true);

/** Keeps a button from being pressed twice while its call runs. */
async function during<Result>(button: HTMLButtonElement, work: () => Promise<Result>, label = ''): Promise<Result> {
  setLoading(button, true, label);
  try {
    return await work();
  } finally {
    setLoading(button, false);
  }
}

function action(label: string, work: (button: HTMLButtonElement) => unknown): HTMLButtonElement {
  const button = h('button', { class: 'button', type: 'button' }, label);
  button.addEventListener('click', () => void work(button));
  return button;
}

const drawAgents = (list: HTMLElement, board: readonly Officer[]): void =>
  drawList(list, board, {
    key: ({ aicr }) => aicr,
    mark: (officer) => JSON.stringify(officer),
    draw: ({ title, name, focus }) =>
      h('li', { class: 'company-agent' }, h('small', {}, title), h('strong', {}, name), h('span', {}, focus)),
  });

export function companyBoard(): Section {
  let shown!: CompanyRecord;
  const { node, note } = frame('Managing Board', { name: 'company-board', sandbox: true });
  const agents = h('ul', { class: 'company-agents' });
  const write = action('Write the formation documents', (button) => during(button, () => takeStep(shown, 'formation/documents')));
  node.append(agents, write);
  return ofCompany(node, (company) => {
    shown = company;
    const { formation, data, board } = company;
    if (!formation) return false;
    say(note, `${formation.zone} · ${data.companyNumber ?? ''} · ${data.institutionStatus ?? ''}`);
    drawAgents(agents, board);
    write.hidden = !!formation.articles && !!formation.resolution;
    return true;
  });
}

export function companyMeetings(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('Managing Board meetings');
  const agenda = h('textarea', { class: 'input', rows: 3, maxlength: 1200, placeholder: 'What the board decides', 'aria-label': 'Agenda' });
  const hold = action('Hold the meeting', async (button) => {
    const typed = agenda.value;
    if (typed.trim().length < 3) return toast('Put what the board decides on the agenda', 'error');
    const held = await during(button, () => companyCall(at(shown, 'board/meetings'), { agenda: typed }), 'The board is meeting…');
    if (!held) return;
    if (agenda.value === typed) agenda.value = '';
    toast('Minutes written');
  });
  const meetings = h('div', { class: 'company-meetings' });
  node.append(h('div', { class: 'company-agenda' }, agenda, hold), meetings);
  return ofCompany(node, (company) => {
    shown = company;
    if (!company.formation) return false;
    const newestFirst = company.meetings.toReversed();
    drawList(meetings, newestFirst, { key: ({ id }) => id, mark: () => '', draw: meetingNode });
    newestFirst.forEach(({ id, documentId }, place) => {
      const minutes = company.documents.filter((document) => document.id === documentId);
      const lines = minutes.map((document) => ({ document, key: `minutes:${id}` }));
      drawDocuments(meetings.children[place]!.lastElementChild as HTMLElement, company, lines);
    });
    return true;
  });
}

function meetingNode({ agenda, outcome, at: time, votes }: CompanyMeeting): HTMLElement {
  const carried = outcome === 'carried';
  const result = h('span', { class: `company-outcome${carried ? ' is-carried' : ''}` }, carried ? 'Carried' : 'Not carried');
  return h(
    'article',
    { class: 'company-meeting' },
    h('header', { class: 'company-meeting-head' }, h('strong', {}, agenda), result),
    h('p', { class: 'company-note' }, [full(time), ...votes.map(({ name, vote }) => `${name} ${vote}`)].join(' · ')),
    h('div'),
  );
}

export function companyConvert(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('Tradable company');
  const done = h('ul', { class: 'company-lines' });
  const count = h('input', { class: 'input', inputmode: 'numeric', 'aria-label': 'Shares after the conversion', autocomplete: 'off' });
  const preview = h('p', { class: 'company-note', role: 'status' });
  const showPreview = (): void => say(preview, conversionPreview(shown.data, count.value));
  count.addEventListener('input', showPreview);
  const convert = action('Convert', async (button) => {
    const shares = count.value;
    const converted = await during(button, () => takeStep(shown, 'split', { shares }));
    if (converted && count.value === shares) count.value = '';
    showPreview();
  });
  const label = h('label', { class: 'field' }, 'Shares after the conversion', count);
  const form = h('div', { class: 'company-ask' }, label, convert, preview);
  node.append(done, form);
  return ofCompany(node, (company) => {
    shown = company;
    const { splits, data, steps } = company;
    const currency = data.currency ?? '';
    node.classList.toggle('is-done', splits.length > 0);
    drawList(done, splits, {
      key: (split) => split.at,
      mark: () => '',
      draw: ({ from, to, nominalBefore, nominalAfter, at: time }) => {
        const [before, after] = [companyNumber(from), companyNumber(to)];
        return h('li', {}, `${before} × ${currency} ${nominalBefore} → ${after} × ${currency} ${nominalAfter} · ${full(time)}`);
      },
    });
    form.hidden = !!steps[STEP.filing]?.done;
    count.placeholder = /^\d+$/.test(data.shares ?? '') ? companyNumber(String(BigInt(data.shares!) * 1000n)) : '';
    showPreview();
  });
}

export function companyUploadStep(kind: string, title: string, text: string, step: number): Section {
  let shown!: CompanyRecord;
  const { node } = frame(title);
  const latest = h('div');
  const uploader = companyUploader(
    () => shown,
    () => kind,
  );
  node.append(h('p', { class: 'company-note' }, text), latest, uploader);
  return ofCompany(node, (company) => {
    shown = company;
    node.classList.toggle('is-done', !!company.steps[step]?.done);
    const document = company.documents.findLast((one) => one.kind === kind);
    drawDocuments(latest, company, document ? [{ document }] : []);
    uploader.hidden = !!company.lawfirm.receivedAt || company.splits.length === 0;
  });
}

export function companyLawFirm(): Section {
  let shown!: CompanyRecord;
  const { node, heading } = frame('');
  const state = h('p', { class: 'company-note' });
  const reference = h('input', {
    class: 'input',
    maxlength: 80,
    placeholder: 'Courier reference',
    'aria-label': 'Courier reference',
    autocomplete: 'off',
  });
  const send = action('Sent', (button) => during(button, () => takeStep(shown, 'lawfirm/sent', { reference: reference.value })));
  const form = h(
    'div',
    { class: 'company-ask' },
    h('p', { class: 'company-note' }, 'The original of the notarised and apostilled resolution.'),
    reference,
    send,
  );
  node.append(state, form);
  return ofCompany(node, (company, { lawFirm }) => {
    shown = company;
    const { sentAt, reference: courier, receivedAt, receivedBy, returnedAt, note } = company.lawfirm;
    heading.textContent = lawFirm;
    node.classList.toggle('is-done', !!receivedAt);
    const returned = !receivedAt && !sentAt && !!returnedAt;
    state.classList.toggle('company-returned', returned);
    if (receivedAt) say(state, `Received ${full(receivedAt)} · ${receivedBy ?? ''}`);
    else if (sentAt) say(state, `Sent ${full(sentAt)}${courier ? ` · ${courier}` : ''} · waiting for the confirmation`);
    else say(state, returned ? `Sent back ${full(returnedAt)}: ${note ?? ''}` : '');
    form.hidden = !!receivedAt || !!sentAt;
    send.disabled = !(company.steps[STEP.filing]?.done && company.steps[STEP.resolution]?.done);
  });
}

const CODES = [
  ['isin', 'ISIN', 12],
  ['cusip', 'CUSIP', 9],
  ['commonCode', 'Common Code', 9],
  ['wkn', 'WKN', 6],
] as const;

/** The four fields of a security's codes; the law firm fills them as well. */
export const companyCodeInputs = (): HTMLInputElement[] =>
  CODES.map(([name, label, most]) =>
    h('input', { class: 'input', name, maxlength: most, placeholder: label, 'aria-label': label, autocomplete: 'off' }),
  );

export function companyCodes(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('ISIN or CUSIP (optional)');
  const inputs = companyCodeInputs();
  const save = action('Save', (button) => {
    const codes = Object.fromEntries(inputs.map(({ name, value }) => [name, value.trim()]));
    return during(button, () => companyCall(at(shown, 'identifiers'), codes, 'PUT'));
  });
  const form = h('div', { class: 'company-codes' }, inputs, save);
  const known = h('dl', { class: 'company-application' });
  node.append(known, form);
  return ofCompany(node, (company) => {
    shown = company;
    const has = !!(company.isin || company.cusip);
    node.classList.toggle('is-done', has);
    form.hidden = has;
    known.hidden = !has;
    const labels = [...CODES.map(([key, label]) => [key, label] as const), ['cfi', 'CFI'] as const, ['fisn', 'FISN'] as const];
    drawList(
      known,
      labels.filter(([key]) => company[key]),
      {
        key: ([key]) => key,
        mark: ([key]) => company[key],
        draw: ([key, label]) => h('div', {}, h('dt', {}, label), h('dd', { class: 'company-isin' }, company[key])),
      },
    );
  });
}
