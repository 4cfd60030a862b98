// A member's company papers, as the exchange's register makes them: read here, and kept once the registration is accepted.
import type { CorporateDocument, DocumentSet } from '#company-register/rules/document-sets.ts';
import { readAnswer } from '#page/asking/ask-server.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { feature } from '../feature.ts';
import { bank, render } from '../page.ts';
import type { Screen } from '../screens.ts';
import { say } from '../status-line.ts';
import './documents.css';

const REGISTER = '/marketplace/api/corporate';
const NONE = "No company documents yet. They are here once a company's shares and beneficial owners are saved on the ZUNT XCHG register.";

let documentSets: DocumentSet[] | { visitor: true } | { error: string } | undefined;
let isLoading = false;
/** Who has signed in since, or applied for a company, finds them at the next visit. */
let readAt: number | undefined;

/** The documents are the member's own, also beside the accounts of the example bank. */
async function load(): Promise<void> {
  isLoading = true;
  readAt = bank.visits;
  const fail = (error: string): void => {
    // What was read before is still true.
    if (!Array.isArray(documentSets)) documentSets = { error };
  };
  try {
    const { ok, status, data } = await readAnswer(`${REGISTER}/documents`, { cache: 'no-store' });
    if (status === 401 || status === 403) documentSets = { visitor: true };
    else if (ok) documentSets = (data.sets as DocumentSet[] | undefined) ?? [];
    else fail(String(data.error || 'Your documents are not available.'));
  } catch (failure) {
    fail((failure as Error).message);
  }
  isLoading = false;
  if (bank.tile === 'documents') render();
}

const addressOf = ({ id, managed }: DocumentSet, { key, href }: CorporateDocument): string =>
  managed && href ? href : `${REGISTER}/applications/${encodeURIComponent(id)}/documents/${encodeURIComponent(key)}.pdf`;

async function openDocument(url: string, title: string, accepted: boolean): Promise<void> {
  try {
    const { open } = await pdfWindowReady();
    const downloadUrl = `${url}${url.includes('?') ? '&' : '?'}download=1`;
    void open({ url, title, downloadable: accepted, ...(accepted && { downloadUrl }) });
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

function documentIcon(set: DocumentSet, item: CorporateDocument): HTMLElement {
  const { key, title, kind, name } = item;
  const isReadable = !!set.managed || !!set.accepted;
  const small = set.managed ? [name, 'PDF'].filter(Boolean).join(' · ') : set.accepted ? 'PDF' : 'PDF · SAMPLE';
  const picture =
    kind === 'certificate'
      ? h('img', {
          src: `${REGISTER}/applications/${encodeURIComponent(set.id)}/certificates/${encodeURIComponent(key)}.jpg?size=thumb`,
          alt: '',
          loading: 'lazy',
          decoding: 'async',
          width: 1414,
          height: 1000,
        })
      : h('span', { class: 'bk-document-picture' }, icon('i-file-text'));
  return h(
    'button',
    { class: 'bk-document', type: 'button', onclick: () => void openDocument(addressOf(set, item), title, isReadable) },
    picture,
    h('strong', {}, title),
    h('small', {}, small),
  );
}

function setSection(set: DocumentSet): HTMLElement {
  const { company, no, managed, accepted, documents } = set;
  const state = managed ? 'Administrator documents' : accepted ? 'Accepted · at face value' : 'SAMPLE until the registration is accepted';
  return h(
    'section',
    { class: 'panel bk-document-set', 'data-sample': managed || accepted ? undefined : '' },
    h('header', {}, h('h3', {}, [company, no].filter(Boolean).join(' · ')), h('p', {}, state)),
    h(
      'div',
      { class: 'bk-document-list' },
      documents.map((item) => documentIcon(set, item)),
    ),
  );
}

export const screen: Screen = () => {
  const heading = h('h2', {}, 'DOCUMENTS');
  if (!isLoading && readAt !== bank.visits) void load();
  if (!documentSets) return [heading, h('p', { class: 'state', role: 'status' }, 'Loading…')];
  if ('visitor' in documentSets) return feature(bank.features.documents ?? { title: 'Documents', more: [] });
  if ('error' in documentSets) return [heading, h('p', { class: 'state' }, documentSets.error)];
  if (documentSets.length === 0) return [heading, h('p', { class: 'state' }, NONE)];
  return [heading, ...documentSets.map(setSection)];
};
