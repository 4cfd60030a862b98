// The steps that lead a registered company to the exchange, each with what it sends.

import { IDENTIFIERS } from '#company/rules/identifiers.ts';
import { type CompanyRecord, type CorporateState, FILING, PROOF, RESOLUTION, STEP } from '#company/rules/records.ts';
import {
  canConvert,
  canSendPapers,
  codesCall,
  convertCall,
  hasCodes,
  isTooLarge,
  papersAt,
  type StepCall,
  sendPapersCall,
  TOO_LARGE,
  takesProofs,
  uploadCall,
} from '#company/rules/steps.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { h } from '#ui/h.ts';
import { change, changeOnce } from './api.ts';
import { beginWith } from './drafts/fields.ts';
import { showEuropean } from './number-field.ts';
import { COMPANY, corporate } from './page.ts';
import { documentAddress, readInto } from './papers.ts';
import { act, day, note, SAVED, say, sayDone, sayMeanwhile, stillSays } from './parts.ts';
import { projectField, projectFile } from './project-file.ts';
import { OWN } from './rules/drafts.ts';
import { europe, grouped, plainNumber } from './rules/numbers.ts';

export interface StepOf {
  company: CompanyRecord;
  register: CorporateState;
  /** Where the box says what happens. */
  line: HTMLElement;
}

/** What is `done` with a step lies below all that is still to do, so the box says it where its person looks. */
interface Sent extends StepCall {
  done?: string;
}

const step = (title: string, ...body: (Node | Node[] | false | undefined)[]): HTMLElement =>
  h('section', { class: 'xr-step' }, h('h3', {}, title), ...body);

/** Changes the company and draws the answer. `taken` says what becomes of the fields: those of most steps are emptied, by the answer alone. */
const send = (
  { company, line }: StepOf,
  { path, body, method, done }: Sent,
  taken: readonly HTMLInputElement[] | (() => void) = [],
): Promise<void> =>
  change(
    () => {
      const { updatedAt } = corporate()?.companies.find(({ id }) => id === company.id) ?? company;
      // The same file is the same, whatever has changed since.
      const known = path === uploadCall('', '', '').path ? undefined : updatedAt;
      return changeOnce<CorporateState>(`${COMPANY}/${encodeURIComponent(company.id)}/${path}`, body, method, known);
    },
    () => {
      if (typeof taken === 'function') taken();
      else for (const input of taken) Object.assign(input, { value: '', checked: false });
      if (done) sayDone(line, done);
    },
  );

const saleCall = (body: object): Sent => ({ path: 'project-sale', body, done: 'The project is sold to the company.' });

const actions = (...buttons: HTMLElement[]): HTMLElement => h('div', { class: 'xr-do' }, buttons);

function typing(
  name: string,
  label: string,
  { isNumber = false, ...more }: { isNumber?: boolean; placeholder?: string; max?: number } = {},
) {
  const { placeholder, max = 40 } = more;
  const input = h('input', {
    name: OWN + name,
    placeholder,
    maxlength: max,
    autocomplete: 'off',
    inputmode: isNumber && 'decimal',
    class: isNumber ? 'number' : undefined,
  });
  if (isNumber) showEuropean(input);
  return { input, field: h('label', { class: 'field' }, h('span', {}, label), input) };
}

export function projectStep(of: StepOf): HTMLElement | undefined {
  const { company, line } = of;
  const { project, documents, formation } = company;
  if (!formation && !project) return undefined;
  const written = project && documents.find(({ id }) => id === project.documentId);
  const file = projectField('PDF, Word or text', !written);
  return step(
    'Project document',
    written &&
      project &&
      readerOf(company, written.id, `${project.by === 'Z.U.N.T' ? 'Written by Z.U.N.T' : 'The standard outline'} · ${day(project.at)}`),
    file,
    actions(
      act(written ? 'Write it again' : 'Write the project document', '', line, async () => {
        const sent = await projectFile(file.querySelector('input')!, !written);
        sayMeanwhile(line, 'Z.U.N.T is writing the project document…');
        await sendAsWritten(of, { path: 'project', body: sent ? { project: sent } : {} });
      }),
    ),
  );
}

function readerOf(company: CompanyRecord, id: string, about: string): HTMLElement {
  const reader = h('pre', { class: 'xr-reader', hidden: true, 'data-document': id });
  const button = h('button', { class: 'button', type: 'button', 'data-reads': '', 'aria-expanded': 'false' }, 'Read');
  button.addEventListener('click', () => {
    reader.hidden = !reader.hidden;
    button.textContent = reader.hidden ? 'Read' : 'Close';
    button.ariaExpanded = String(!reader.hidden);
    if (!reader.hidden) void readInto(reader, documentAddress(company, id));
  });
  return h('div', { class: 'xr-read' }, note(about), button, reader);
}

export function saleStep(of: StepOf): HTMLElement | undefined {
  const { company, line } = of;
  const { formation, projectSale: sale, stockValue, documents, data } = company;
  if (!formation) return undefined;
  const title = 'The project sold to the company';
  if (sale?.bookedAt) {
    return step(
      title,
      note(`${sale.title} · ${sale.currency} ${europe(sale.value)} · invoice ${sale.invoiceNo} · ${day(sale.at)}`),
      stockValue &&
        note(
          `Value of the stock: ${stockValue.currency} ${europe(stockValue.total)} · ${stockValue.currency} ${europe(stockValue.perShare)} per share`,
        ),
    );
  }
  if (sale) {
    return step(
      title,
      note(`The resolution and invoice ${sale.invoiceNo} are kept; the books do not have it yet.`),
      actions(act('Book it', 'primary', line, () => send(of, saleCall({})))),
    );
  }
  const proofs = documents.filter(({ kind, supersededBy }) => kind === PROOF && !supersededBy);
  const name = typing('projectTitle', 'Project', { placeholder: 'The project’s name', max: 160 });
  const value = typing('projectValue', `Value (${data.currency})`, { isNumber: true });
  const declaration = h('input', { type: 'checkbox', name: `${OWN}projectDeclaration` });
  const proof = upload(of, PROOF, 'Upload proof');
  return step(
    title,
    note(
      '1. Upload what proves you own the project: a patent, a copyright registration, a contract, your record of the invention. Each file is kept in the register with its fingerprint.',
    ),
    proofs.map((proof) => h('p', { class: 'xr-doc' }, `${proof.name} · ${day(proof.uploadedAt)}`)),
    proof,
    note(
      '2. The project and its value. The register writes the shareholder resolution and your invoice to the company, and books the project: its value becomes the value of the stock.',
    ),
    h('div', { class: 'xr-fields' }, name.field, value.field),
    h(
      'label',
      { class: 'tick' },
      declaration,
      'I declare that I am the sole owner of this project with all its rights, and that I sell and transfer it in full to the company.',
    ),
    actions(
      act('Sell the project to the company', '', line, async () => {
        // It takes no proof afterwards.
        if (proof.querySelector('input')!.files?.length) throw new Error('Upload the chosen files first');
        const sale = { title: name.input.value, value: plainNumber(value.input.value), declaration: declaration.checked };
        // It is booked in the company's currency, which stays from then on.
        await sendAsWritten(of, saleCall(sale), name.input, value.input, declaration);
      }),
    ),
  );
}

/** For what holds of the company from then on, as it stands on the screen. */
async function sendAsWritten(of: StepOf, call: Sent, ...inputs: HTMLInputElement[]): Promise<void> {
  if (!(await isWrittenSaved(of.company.id))) return;
  // The save may have drawn the step anew.
  const box = of.line.closest('.xr-box');
  const fields = inputs.flatMap(({ name }) => box?.querySelector<HTMLInputElement>(`[name="${name}"]`) ?? []);
  await send(of, call, fields);
}

/** A file for the register, of one kind. */
function upload(of: StepOf, kind: string, label = 'Upload'): HTMLElement {
  const input = h('input', {
    class: 'input',
    type: 'file',
    accept: '.pdf,.jpg,.jpeg,.png,application/pdf,image/jpeg,image/png',
    'aria-label': label,
  });
  return h(
    'div',
    { class: 'xr-do' },
    input,
    act(label, '', of.line, async () => {
      const file = input.files?.[0];
      if (!file) throw new Error('Choose the file first');
      if (isTooLarge(file.size)) throw new Error(TOO_LARGE);
      await send(of, uploadCall(kind, file.name, await fileBase64(file)));
    }),
  );
}

export function conversionStep(of: StepOf): HTMLElement {
  const { company, line } = of;
  const { splits, data } = company;
  const now = /^\d+$/.test(data.shares ?? '') ? String(BigInt(data.shares!) * 1000n) : '';
  const shares = typing('splitShares', 'Shares after the conversion', { isNumber: true, placeholder: now && grouped(now) });
  const { currency } = data;
  return step(
    'Tradable company',
    splits.map(({ from, to, nominalBefore, nominalAfter, at }) =>
      note(`${grouped(from)} × ${currency} ${europe(nominalBefore)} → ${grouped(to)} × ${currency} ${europe(nominalAfter)} · ${day(at)}`),
    ),
    canConvert(company) && shares.field,
    canConvert(company) &&
      actions(act('Convert', '', line, () => sendAsWritten(of, convertCall(plainNumber(shares.input.value)), shares.input))),
  );
}

export function filingSteps(of: StepOf): HTMLElement[] {
  const { splits, documents } = of.company;
  if (splits.length === 0) return [];
  return (
    [
      [FILING, 'Local register'],
      [RESOLUTION, 'Shareholder resolution, notarised and apostilled'],
    ] as const
  ).map(([kind, title]) => {
    const latest = documents.findLast((document) => document.kind === kind);
    return step(
      title,
      latest && h('p', { class: 'xr-doc', 'data-document': latest.id }, `${latest.name} · ${day(latest.uploadedAt)}`),
      takesProofs(of.company) && upload(of, kind),
    );
  });
}

export function lawFirmStep(of: StepOf): HTMLElement | undefined {
  const { company, register, line } = of;
  if (!canSendPapers(company)) return undefined;
  const { receivedAt, receivedBy, sentAt, reference, returnedAt, note: why } = company.lawfirm;
  const at = papersAt(company);
  const onTheWay = `On the way to ${register.lawFirm}.`;
  // They have arrived, or come back.
  if (at !== 'way' && stillSays(line, onTheWay)) say(line, '');
  if (at === 'firm') return step(register.lawFirm, note(`Received ${day(receivedAt)} · ${receivedBy}`));
  if (at === 'way') return step(register.lawFirm, note(`Sent ${day(sentAt)}${reference ? ` · ${reference}` : ''}`));
  const courier = typing('courierReference', 'The original of the resolution, sent', { placeholder: 'Courier reference', max: 80 });
  return step(
    register.lawFirm,
    !!returnedAt && note(`Sent back ${day(returnedAt)}: ${why}`),
    courier.field,
    actions(act('Sent', '', line, () => sendAsWritten(of, { ...sendPapersCall(courier.input.value), done: onTheWay }, courier.input))),
  );
}

export function identifierStep(of: StepOf): HTMLElement | undefined {
  const { company, line } = of;
  const { steps, isin, cusip, wkn, cfi } = company;
  if (!steps[STEP.lawFirm]?.done) return undefined;
  const title = 'ISIN or CUSIP (optional)';
  if (hasCodes(company)) {
    const known = [
      ['ISIN', isin],
      ['CUSIP', cusip],
      ['WKN', wkn],
      ['CFI', cfi],
    ].filter(([, value]) => value);
    return step(title, note(known.map(([label, value]) => `${label} ${value}`).join(' · ')));
  }
  // Drafts of earlier releases have emptied fields under the plain names.
  const codes = IDENTIFIERS.map(([name, label, max]) => ({ name, ...typing(`code-${name}`, label, { max }) }));
  for (const { name, input } of codes) input.defaultValue = company[name];
  return step(
    title,
    h(
      'div',
      { class: 'xr-fields' },
      codes.map(({ field }) => field),
    ),
    actions(
      act('Save', '', line, () => {
        const sent = codes.map(({ name, input }) => ({ name, input, value: input.value }));
        // The step is drawn anew with what was saved; what is typed meanwhile goes on from there.
        return send(of, { ...codesCall(sent), done: SAVED }, () => {
          for (const { input, value } of sent) beginWith(input, value);
        });
      }),
    ),
  );
}

export function listingStep(of: StepOf): HTMLElement | undefined {
  const { company, line } = of;
  const { ready, listing, formation, stockValue, data } = company;
  if (!ready) return undefined;
  if (listing) {
    const status = h(
      'a',
      { href: `/exchange/market?tab=list&listing=${encodeURIComponent(listing.id)}`, target: '_blank' },
      listing.status,
    );
    return step('ZUNT XCHG', note(`Listing prepared ${day(listing.at)} · `, status));
  }
  if (formation && !stockValue) return step('ZUNT XCHG', note('Trading starts once the project is sold to the company.'));
  const price = typing('refPrice', 'Issue price per share', { isNumber: true, placeholder: data.currency });
  return step(
    'ZUNT XCHG',
    price.field,
    actions(
      act('Prepare the listing', 'primary', line, () =>
        send(of, { path: 'listing', body: { refPrice: plainNumber(price.input.value) }, done: 'The listing is prepared.' }, [price.input]),
      ),
    ),
  );
}
