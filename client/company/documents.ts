// A company's papers: a line for each with its viewer, the upload, and the vault that keeps them all.
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { formatDate } from '#page/drawing/format.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { services } from '#page/services.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { companyAddress, companyCall } from './calls.ts';
import { offer } from './offer.ts';
import { type CompanyDocument, type CompanyRecord, FILING, RESOLUTION } from './rules/records.ts';
import { isTooLarge, TOO_LARGE, uploadCall } from './rules/steps.ts';
import { askBeforeClosing, frame, isViewing, ofCompany, type Section, say, toggleViewing } from './section.ts';

const FILINGS = [FILING, RESOLUTION];

interface Line {
  document: CompanyDocument;
  /** By which the panel knows which one is open; the document's id unless it says otherwise. */
  key?: string;
  /** What follows the line's text. */
  ending?: string;
}

const openings = new WeakMap<HTMLElement, (open: boolean) => void>();

/** Draws documents as lines. One that is open keeps its viewer, and its place in it, through every drawing. */
export function drawDocuments(list: HTMLElement, company: CompanyRecord, lines: readonly Line[], draw = companyDocumentLine): void {
  const keyOf = ({ document, key = document.id }: Line): string => key;
  drawList(list, lines, {
    key: keyOf,
    mark: (line) => `${isViewing(keyOf(line))}`,
    draw(line, old = draw(company, line)) {
      openings.get(old)!(isViewing(keyOf(line)));
      return old;
    },
  });
}

function companyDocumentLine(company: CompanyRecord, { document, key = document.id, ending = '' }: Line): HTMLElement {
  const button = h('button', { class: 'text-button', type: 'button', onclick: () => void toggleViewing(key, button) });
  const { kindLabel, name, uploadedAt } = document;
  const words = h('span', {}, `${kindLabel} · ${name} · ${formatDate(uploadedAt)}${ending}`);
  const node = h('div', { class: 'company-document' }, words, button);
  let close: (() => void) | undefined;
  openings.set(node, (open) => {
    button.textContent = open ? 'Close' : 'View';
    button.ariaExpanded = String(open);
    node.classList.toggle('is-open', open);
    if (open) close ??= openViewer(node, documentAddress(company, document), document);
    else {
      close?.();
      close = undefined;
    }
  });
  return node;
}

const documentAddress = ({ id }: CompanyRecord, document: CompanyDocument): string =>
  `${companyAddress(id)}/documents/${encodeURIComponent(document.id)}`;

/** Shows a document at the end of its line; the function given back takes it away. */
function openViewer(line: HTMLElement, address: string, { contentType, name }: CompanyDocument): () => void {
  if (contentType.startsWith('text/plain')) {
    const reader = textReader('…');
    line.append(reader);
    void fetchBlob(address, { cache: 'no-store' })
      .then((bytes) => bytes.text())
      .catch(() => 'The document is not available.')
      .then((text) => {
        reader.textContent = text;
      });
    return () => reader.remove();
  }
  if (contentType !== 'application/pdf') {
    // As wide as there is room: most are pages that somebody has photographed, and are to be read.
    const page = h('img', { src: address, alt: name });
    const picture = h('div', { class: 'company-viewer', tabindex: 0, role: 'region', 'aria-label': name }, page);
    line.append(picture);
    return () => picture.remove();
  }
  const pages = h('div', { class: 'company-viewer zunt-pdf-pages', tabindex: 0, role: 'region', 'aria-label': name });
  line.append(pages);
  const pdf = services.attachments?.showPdf(pages, address);
  const save = h(
    'a',
    {
      class: 'text-button company-download',
      href: address,
      download: name,
      onclick(press: Event) {
        if (!pdf) return;
        press.preventDefault();
        void pdf.save(name).catch(({ message }: Error) => toast(message, 'error'));
      },
    },
    'Download',
  );
  pages.after(save);
  const isClosed = askBeforeClosing(async () => (await pdf?.mayEnd()) ?? true);
  return () => {
    pdf?.end();
    pages.remove();
    save.remove();
    isClosed();
  };
}

/** A long text to read in place, with its line breaks. */
export const textReader = (text: string): HTMLElement =>
  h('div', { class: 'company-viewer company-reader', tabindex: 0, role: 'region', 'aria-label': 'Text' }, text);

/** A file field with its upload. `kind` is asked at the press. */
export function companyUploader(company: () => CompanyRecord, kind: () => string): HTMLElement {
  const choice = h('input', { class: 'input', type: 'file', accept: 'application/pdf,image/jpeg,image/png', 'aria-label': 'File' });
  const upload = h('button', { class: 'button', type: 'button' }, 'Upload');
  upload.addEventListener('click', () => void send());
  return h('div', { class: 'company-upload' }, choice, upload);

  async function send(): Promise<void> {
    const file = choice.files?.[0];
    if (!file) return toast('Choose the file first', 'error');
    if (isTooLarge(file.size)) return toast(TOO_LARGE, 'error');
    const { id } = company();
    const sent = { kind: kind(), name: file.name };
    setLoading(upload, true);
    try {
      const contentBase64 = await fileBase64(file);
      const same = JSON.stringify({ ...sent, size: file.size, changed: file.lastModified });
      const { path, body } = uploadCall(sent.kind, sent.name, contentBase64);
      const kept = await companyCall(`/${encodeURIComponent(id)}/${path}`, body, 'POST', same);
      if (!kept) return;
      if (choice.files?.[0] === file) choice.value = '';
      toast('Uploaded');
    } catch (failure) {
      // Taken from the disk meanwhile, say.
      toast((failure as Error).message, 'error');
      throw failure;
    } finally {
      setLoading(upload, false);
    }
  }
}

/** Stands where there is no picture of a first page. */
const unseenPage = (): HTMLElement => h('span', { class: 'company-first-page' }, icon('i-file-text'));

function companyDocumentCard(company: CompanyRecord, line: Line): HTMLElement {
  const card = companyDocumentLine(company, line);
  card.classList.add('company-card');
  if (!line.document.preview) card.prepend(unseenPage());
  else {
    const picture = h('img', {
      class: 'company-first-page',
      src: `${documentAddress(company, line.document)}/preview`,
      alt: `First page of ${line.document.name}`,
      loading: 'lazy',
      decoding: 'async',
    });
    card.prepend(orStandIn(picture, unseenPage()));
  }
  return card;
}

/** All documents of a company but the two proofs, which have sections of their own. */
export function companyDocuments(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('Documents');
  const vault = h('div', { class: 'company-vault' });
  const summary = h('summary');
  const replaced = h('div');
  const earlier = h('details', { class: 'company-earlier' }, summary, replaced);
  const kind = h('select', { class: 'input', 'aria-label': 'Kind of document' });
  const uploader = companyUploader(
    () => shown,
    () => kind.value,
  );
  uploader.prepend(kind);
  node.append(vault, earlier, uploader);
  return ofCompany(node, (company, { documentKinds }) => {
    shown = company;
    const current = company.documents.filter((document) => !document.supersededBy && !FILINGS.includes(document.kind));
    const old = company.documents.filter(({ supersededBy }) => supersededBy);
    drawDocuments(
      vault,
      company,
      current.map((document) => ({ document })),
      companyDocumentCard,
    );
    drawDocuments(
      replaced,
      company,
      old.map((document) => ({ document, ending: ` · replaced ${formatDate(document.supersededAt)}` })),
    );
    say(summary, `Earlier versions · ${old.length}`);
    earlier.hidden = old.length === 0;
    offer(
      kind,
      documentKinds.filter(([key]) => !FILINGS.includes(key)),
    );
  });
}
