// A company's documents, to read in windows of their own. The places that are its owner's are filled in there.

import type { CompanyRecord } from '#company/rules/records.ts';
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api } from './api.ts';
import { companyReads } from './company-reads.ts';
import { beginWith } from './drafts/fields.ts';
import { type FloatingWindow, floatWindow } from './floating.ts';
import { COMPANY, render } from './page.ts';
import { act, day, failed, loading, message } from './parts.ts';
import { OWN } from './rules/drafts.ts';
import { ASSISTANT, type CompanyPaper, type PaperPlace, type PaperSet } from './rules/papers.ts';
import { sheets } from './sheets.ts';

/** More than this is written on several lines. */
const ONE_LINE = 300;

const placeView = ({ place, label, value, by }: PaperPlace): HTMLElement => {
  if (!value) return h('mark', { title: label }, `[${place}]`);
  return by === ASSISTANT ? h('span', { class: 'is-completed', title: `Completed by ${ASSISTANT}` }, value) : h('span', {}, value);
};

/** A document's text, with its open places marked. */
const paperText = ({ parts }: Pick<CompanyPaper, 'parts'>): HTMLElement =>
  h(
    'div',
    { class: 'xr-paper' },
    parts.flatMap(({ heading, pieces }) => [
      heading && h('h4', {}, heading),
      h('p', {}, ...pieces.map((piece) => (typeof piece === 'string' ? piece : placeView(piece)))),
    ]),
  );

/** A tile that opens a window. The window stands beside it, so that its fields belong to the step. */
function tile(title: string, summary: string, state: string, win: FloatingWindow, press = (): void => win.show()): HTMLElement {
  return h(
    'div',
    { class: 'xr-sheet-cell' },
    h(
      'button',
      { class: 'xr-sheet', type: 'button', 'data-title': title, 'data-reads': '', 'data-state': state, onclick: press },
      h('strong', {}, title),
      h('small', {}, summary),
      h('span', { class: 'xr-mark' }, state !== 'missing' && icon(state ? 'i-circle-check' : 'i-file-text')),
    ),
    win.element,
  );
}

export function papersView(papers: readonly CompanyPaper[], company?: CompanyRecord, isOwner = false): HTMLElement {
  return sheets(
    ...papers.map((paper) => {
      const { title, group, open, places } = paper;
      const fields = company && isOwner && paper.fields.length > 0 ? fieldsView(paper, company) : [];
      const win = floatWindow(title, [paperText(paper), ...fields], true);
      if (!company) return tile(title, `${group} · ${places} named places`, '', win);
      return tile(title, `${group} · ${open ? `${open} open` : 'complete'}`, open ? 'missing' : 'done', win);
    }),
  );
}

function fieldsView({ key: paper, fields }: CompanyPaper, company: CompanyRecord): HTMLElement[] {
  const line = message();
  const grid = h(
    'div',
    { class: 'xr-fields' },
    fields.map(({ key, label, max, value }) => {
      const common = { name: OWN + key, maxlength: max, autocomplete: 'off', 'aria-label': label };
      const isLong = max > ONE_LINE;
      const control = isLong ? h('textarea', { ...common, rows: 4 }, value) : h('input', { ...common, value });
      return h('label', { class: isLong ? 'field wide' : 'field' }, h('span', {}, label), control);
    }),
  );
  const save = act('Save', 'primary', line, async () => {
    // What another device has filled in meanwhile stays.
    const typed = [...grid.querySelectorAll<HTMLInputElement>('[name]')].filter(({ value, defaultValue }) => value !== defaultValue);
    const sent = typed.map((control) => ({ control, name: control.name.slice(OWN.length), value: control.value }));
    const fields = Object.fromEntries(sent.map(({ name, value }) => [name, value]));
    const set = await paperReads.change(company, () => api<PaperSet>(`${pathOf(company)}/papers`, { fields }, 'PUT'));
    // Else the draft would put them back over what is saved later.
    for (const { control, value } of sent) {
      beginWith(control, value);
      control.defaultValue = value;
    }
    // The window stays as it is, with whatever is written there meanwhile; only the document's text says what was saved.
    const now = set.papers.find(({ key }) => key === paper);
    if (now) grid.closest('.xr-float')?.querySelector('.xr-paper')?.replaceWith(paperText(now));
    render();
  });
  return [h('h4', {}, 'Register fields'), grid, h('div', { class: 'xr-do' }, save), line];
}

const pathOf = ({ id }: CompanyRecord): string => `${COMPANY}/${encodeURIComponent(id)}`;

const paperReads = companyReads<PaperSet>('papers');

/** A document that the register wrote, as text. */
async function documentText(address: string): Promise<string> {
  const text = await fetchBlob(address, { cache: 'no-store' }).catch((cause: unknown) => {
    throw new Error('The document is not available', { cause });
  });
  return text.text();
}

export const documentAddress = (company: CompanyRecord, id: string): string => `${pathOf(company)}/documents/${encodeURIComponent(id)}`;

/** The texts that the register wrote for a company; each is read when it is opened first. */
function keptView(company: CompanyRecord): HTMLElement | undefined {
  const texts = company.documents.filter(({ contentType }) => contentType.startsWith('text/plain'));
  if (texts.length === 0) return undefined;
  return sheets(
    ...texts.map(({ id, kindLabel, name, uploadedAt, supersededBy, supersededAt }) => {
      const reader = h('pre', { class: 'xr-reader' });
      const win = floatWindow(kindLabel, reader, true);
      // The day comes first: a long name is cut.
      const about = supersededBy ? `replaced ${day(supersededAt)}` : `${day(uploadedAt)} · ${name}`;
      return tile(kindLabel, about, supersededBy ? '' : 'done', win, () => {
        win.show();
        void readInto(reader, documentAddress(company, id));
      });
    }),
  );
}

const unread = new WeakSet<HTMLElement>();
/** Whatever could not be read is asked for again when it is opened again. */
export async function readInto(reader: HTMLElement, address: string): Promise<void> {
  if (reader.textContent && !unread.delete(reader)) return;
  reader.textContent = '…';
  reader.textContent = await documentText(address).catch((failure: Error) => {
    unread.add(reader);
    return failure.message;
  });
}

let drawn: { company: string; basis: readonly unknown[] } | undefined;

/** While one of its windows is open the part stays; it is drawn anew when that closes. */
function basisOf(company: CompanyRecord, basis: readonly unknown[]): readonly unknown[] {
  const open = document.querySelector<HTMLElement>('[data-key="documents"] .xr-float:not([hidden])');
  if (open && drawn?.company === company.id) {
    open.addEventListener('closed', render, { once: true });
    return drawn.basis;
  }
  drawn = { company: company.id, basis };
  return basis;
}

export function documentsPart(company: CompanyRecord): HTMLElement {
  const read = paperReads.of(company);
  const papers = (): HTMLElement => {
    if (!read) return loading();
    return 'error' in read ? failed(read.error, () => paperReads.again(company)) : papersView(read.papers, company, read.owner);
  };
  return lasting('documents', basisOf(company, [read, JSON.stringify(company.documents)]), () => ({
    node: h('section', { class: 'xr-step' }, h('h3', {}, 'Documents'), papers(), keptView(company)),
  }));
}
