// Green certificates: a company applies, the lawyers check, and what they certify can be read, printed and verified.

import type { ApiError } from '#page/asking/ask-server.ts';
import { type Children, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { newRecord } from '../api.ts';
import { greenSides } from '../certificates/sides.ts';
import { certificateSheet } from '../certificates/stock-sheets.ts';
import { field, formOf, grid } from '../fields.ts';
import { valuesOf } from '../form-values.ts';
import { GREEN, page, reading, render, showRecord } from '../page.ts';
import { act, actAndDraw, chip, day, failed, loading, message, note, SAVED, say, sayDone, stillSays, table } from '../parts.ts';
import { readPdf } from '../reports.ts';
import { draftKey } from '../rules/drafts.ts';
import { type GreenApplication, type GreenCertificateRecord, type GreenState, isGreenOpen } from '../rules/green.ts';
import { sheet, sheets } from '../sheets.ts';
import { shownRecord } from '../shown-record.ts';
import { type TabRead, tabRead } from '../tab-reads.ts';
import { launchSection, presentationDeck } from './launch.ts';

const TAB = 'green';
const green: TabRead<GreenState> = tabRead(GREEN);
/** One for every box of the tab: what went wrong is still said once the box is drawn anew. */
const line = message();
const SENT = 'Sent to the lawyers.';
const NOTHING: GreenState = { mine: [], review: [], counsel: false, admin: false };

export function renderGreen(choose: (tab: string) => void): Children {
  const read = reading() ? NOTHING : green.get();
  const content = (): Children => {
    if (!read) return [loading()];
    return 'error' in read ? [failed(read.error, green.again)] : applications(read);
  };
  return [
    h(
      'div',
      { class: 'xr-green', 'data-key': 'green' },
      h('div', { class: 'xr-green-main' }, launchSection(choose), content().flat() as Node[]),
      presentationDeck(),
    ),
  ];
}

/** What was told of an application that went back to its applicant. */
let sentBack: { id: string; words: string } | undefined;

const recordsOf = ({ mine, review }: GreenState): GreenCertificateRecord[] => [...mine, ...review];

function applications(state: GreenState): HTMLElement[] {
  const { mine, review, counsel, admin } = state;
  const id = page.state.open[TAB];
  const record = recordsOf(state).find((one) => one.id === id);
  if (review.some((one) => one.id === sentBack?.id && one.status === 'review')) {
    // It has come again.
    if (stillSays(line, sentBack?.words)) say(line, '');
    sentBack = undefined;
  }
  const isOwn = !record || mine.includes(record);
  const statuses = page.config.green.statuses;
  const open = (one: GreenCertificateRecord): HTMLElement =>
    h('button', { class: 'text-button', type: 'button', 'aria-label': `Open No. ${one.no}`, onclick: () => show(one.id) }, 'Open');
  const row = (one: GreenCertificateRecord, middle: string, time: string | undefined) => ({
    cells: [String(one.no), one.data.company || '—', middle, chip(one.status, statuses), day(time), open(one)],
    current: one === record,
  });
  return [
    table(
      ['No.', 'Company', 'Certificate', 'Status', 'Updated', ''],
      mine.map((one) => row(one, one.certificate?.number ?? '—', one.updatedAt)),
      'No application yet.',
      'xr-cards',
    ),
    ...(counsel || admin
      ? [
          h(
            'section',
            { class: 'panel xr-box' },
            h('header', {}, h('h2', {}, 'To check')),
            table(
              ['No.', 'Company', 'Applicant', 'Status', 'Sent', ''],
              review.map((one) => row(one, one.applicantName, one.sentAt)),
              'Nothing to check.',
              'xr-cards',
            ),
          ),
        ]
      : []),
    lasting(`green ${draftKey(TAB, id)}`, [JSON.stringify(record), reading()], () => ({ node: box(record, isOwn, state) })),
  ];
}

const show = (id: string): void => showRecord(TAB, id, () => say(line, ''));

function box(record: GreenCertificateRecord | undefined, isOwn: boolean, { counsel, admin }: GreenState): HTMLElement {
  const { green: settings, tabs } = page.config;
  const tabLabel = tabs.find(([key]) => key === TAB)?.[1] ?? '';
  const isOpen = isOwn && isGreenOpen(record?.status) && !reading();
  const { form, values } = applicationForm(record ?? (reading() ? page.config.demo.greenApplication : undefined), isOpen);
  const shown = shownRecord(TAB, GREEN, green, record);
  if (shown.request) form.append(shown.request);
  // Of what another device has saved since, only what was changed here is written over.
  const seen = record && { data: record.data, kinds: record.kinds, criteria: record.criteria, declared: record.declared };
  const written = (): object => ({ ...values(), seen });
  const save = async (): Promise<void> => {
    await shown.save(written());
    sayDone(line, shown.about() + SAVED);
  };
  const send = async (): Promise<void> => {
    await shown.submit(written());
    say(line, shown.about() + SENT);
  };
  const deciding: Deciding = {
    takeStep: shown.takeStep,
    about: shown.about,
    decide(label, look, work) {
      const decideAndShow = async (): Promise<void> => {
        const isUntouched = untouched();
        await shown.closedMeanwhile(work);
        // The box is shorter by now, and may end above the window.
        page.state.isAsked = isUntouched();
        render();
      };
      return act(label, look, line, decideAndShow, shown.about);
    },
  };
  // They have decided.
  if (record?.status !== 'review' && stillSays(line, SENT)) say(line, '');
  const last = record?.history.findLast((event) => event.note)?.note;
  const example = act('Example certificate (PDF)', '', line, () => readPdf(settings.example, 'Example certificate', false));
  example.dataset.reads = '';
  return h(
    'section',
    // Other boxes stand above it.
    { class: 'panel xr-box', 'data-opens': '' },
    h(
      'header',
      {},
      h('h2', {}, record ? `No. ${record.no} · ${record.data.company || tabLabel}` : tabLabel),
      record && chip(record.status, settings.statuses),
      record && h('button', { class: 'button', type: 'button', onclick: () => show(newRecord(TAB)) }, '+ New'),
    ),
    record && last && ['returned', 'revoked'].includes(record.status) && note(`The lawyers: ${last}`),
    record?.certificate && certificate(record, line),
    shown.closing(form),
    isOwn &&
      isGreenOpen(record?.status) &&
      shown.closing(
        h(
          'div',
          { class: 'xr-do' },
          actAndDraw('Save', '', line, save, shown.about, shown.isMade),
          actAndDraw('Send to the lawyers', 'primary', line, send, shown.about, shown.isSubmitted),
        ),
      ),
    record && !isOwn && counsel && record.status === 'review' && shown.closing(check(record, deciding)),
    record && (counsel || admin) && !isOwn && record.status === 'certified' && shown.closing(revoke(deciding)),
    reading() && h('div', { class: 'xr-actions' }, example),
    line,
  );
}

function applicationForm(record: GreenApplication | undefined, isOpen: boolean): { form: HTMLFormElement; values(): GreenApplication } {
  const { fields, kinds, criteria } = page.config.green;
  const tick = (name: string, label: string, isOn: boolean, required = false): HTMLLabelElement =>
    h(
      'label',
      { class: 'check' },
      h('input', { type: 'checkbox', name, checked: isOn, disabled: !isOpen, 'aria-required': required && 'true' }),
      h('span', { class: required ? 'is-required' : undefined }, label),
    );
  const form = formOf(
    'xr-form',
    sheets(
      sheet(
        'Company and project',
        grid(fields.map((definition) => field(definition, record?.data[definition.key], { disabled: !isOpen }))),
        h(
          'fieldset',
          { class: 'xr-kinds', 'data-one-of': '' },
          h('legend', {}, 'Qualified as'),
          kinds.map(([key, label]) => tick(`kind-${key}`, label, !!record?.kinds.includes(key))),
        ),
      ),
      sheet(
        'Requirements',
        ...criteria.map(({ key, label, required }) =>
          h(
            'div',
            { class: 'xr-criterion' },
            tick(`met-${key}`, label, !!record?.criteria[key]?.met, required),
            h(
              'textarea',
              {
                class: 'input',
                name: `note-${key}`,
                maxlength: 600,
                // For a Safari that can't fit a field to its words.
                rows: 1 + Math.floor((record?.criteria[key]?.note.length ?? 0) / 26),
                placeholder: 'Where it is shown',
                'aria-label': label,
                disabled: !isOpen,
              },
              record?.criteria[key]?.note,
            ),
          ),
        ),
      ),
    ),
    tick(
      'declared',
      'I declare that the data filled in is true. The lawyers of QUORLEN Collateral House check it.',
      !!record?.declared,
      true,
    ),
  );
  const control = (name: string): HTMLInputElement => form.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  return {
    form,
    values: () => ({
      data: valuesOf(form, fields),
      kinds: kinds.map(([key]) => key).filter((key) => control(`kind-${key}`).checked),
      criteria: Object.fromEntries(
        criteria.map(({ key }) => [key, { met: control(`met-${key}`).checked, note: control(`note-${key}`).value }]),
      ),
      declared: control('declared').checked,
    }),
  };
}

function certificate(record: GreenCertificateRecord, line: HTMLElement): HTMLElement {
  const { number, qr, pdf, validUntil, revokedAt } = record.certificate!;
  const isInForce = record.status === 'certified';
  const state = revokedAt ? `Revoked ${day(revokedAt)}` : `${record.status === 'expired' ? 'Expired' : 'Valid until'} ${day(validUntil)}`;
  const labels = new Map(page.config.green.kinds);
  const kinds = record.kinds.map((key) => labels.get(key) ?? key);
  const { company = '', project = '', sector = '', country = '', framework = '' } = record.data;
  const sides = (): HTMLElement[] =>
    greenSides({ certificate: record.certificate!, data: { company, project, sector, country, framework }, kinds });
  return h(
    'div',
    { class: 'xr-green-certificate' },
    h('img', { src: qr, width: 132, height: 132, alt: `QR ${number}` }),
    h(
      'div',
      {},
      h('strong', {}, number),
      note(state),
      isInForce && act('Certificate (PDF)', 'primary', line, () => readPdf(pdf, 'Green certificate', true)),
    ),
    isInForce && sheets(certificateSheet(`Green certificate ${number}`, `${company} · valid until ${day(validUntil)}`, sides)),
  );
}

/** What the lawyers need to decide on the application of the box. */
interface Deciding {
  takeStep(path: string, body: object): Promise<unknown>;
  about(): string;
  decide(label: string, look: string, work: () => Promise<unknown>): HTMLElement;
}

const noteField = (label: string): HTMLTextAreaElement => h('textarea', { 'aria-label': label, maxlength: 600, rows: 3 });

function check({ id, updatedAt: seen, sentAt }: GreenCertificateRecord, { takeStep, about, decide }: Deciding): HTMLElement {
  // Each time it is sent, it is checked anew.
  const checked = h('input', { type: 'checkbox', name: `checked-${sentAt}` });
  const words = noteField('Note');
  words.name = `words-${sentAt}`;
  const button = (label: string, look: string, action: string): HTMLElement =>
    decide(label, look, async () => {
      await takeStep('review', { action, checked: checked.checked, note: words.value, seen }).catch((failure: ApiError) => {
        // What another one decided meanwhile takes the field away.
        if (failure.status === 409 && words.value) failure.message += ` Your note was not sent: ${words.value}`;
        throw failure;
      });
      if (action !== 'return') return;
      sentBack = { id, words: `${about()}Sent back to the applicant.` };
      say(line, sentBack.words);
    });
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, "The lawyers' check"),
    h('label', { class: 'check' }, checked, h('span', {}, 'I have checked that the data is true')),
    h('label', { class: 'field' }, h('span', {}, 'Note'), words),
    h('div', { class: 'xr-actions' }, button('Certify', 'primary', 'certify'), button('Return', '', 'return')),
  );
}

function revoke({ takeStep, decide }: Deciding): HTMLElement {
  const words = noteField('Why');
  const press = decide('Revoke', 'danger', () => takeStep('revoke', { note: words.value }));
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Revoke'),
    h('label', { class: 'field' }, h('span', {}, 'Why'), words),
    h('div', { class: 'xr-actions' }, press),
  );
}
