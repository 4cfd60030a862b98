// Chooses a signature, a stamp, a logo or a picture: from the document store, from this device, or drawn by hand.

import type { CloudDocument, DocumentsAnswer } from '#files/rules/filed-documents.ts';
import type { Mailbox } from '#mail/rules/records.ts';
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { newId } from '#page/rules/new-id.ts';
import { searchable } from '#page/rules/searchable.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { signatureFilingKey } from '../rules/filing-key.ts';
import {
  isPictureFile,
  LETTER_DROP_MAX_BYTES,
  type LetterAssetRecord,
  letterAssetContentType,
  letterAssetSearchText,
  MOST_ASSET_BYTES,
} from '../rules/picture-kinds.ts';
import { recordLetterEvent } from '../status.ts';
import { boundedLetterAsset, boundedLetterCloudImage } from './bounded-pictures.ts';
import { insertLetterImage, takeUpLetterAsset } from './placed-assets.ts';
import { drawnSignature, isSignatureDrawn, resetLetterAssetDrawCanvas } from './signature-pad.ts';
import { ANOTHER_LETTER, applyLetterAssetRecord, rememberDefaultLetterAsset } from './signing.ts';

type Mode = 'signature' | 'stamp' | 'logo' | 'image';
type Source = 'cloud' | 'local' | 'draw';

const PAGE_SIZE = 40;
const NEAR_END = 80;
const TITLES: Record<Mode, string> = {
  signature: 'Choose signature',
  logo: 'Choose logo',
  image: 'Choose image',
  stamp: 'Choose stamp or seal',
};
const PLACED: Record<Mode, string> = { signature: 'Signature', stamp: 'Stamp or seal', image: 'Image', logo: 'Logo' };

let mode: Mode = 'image';
let source: Source = 'cloud';
let cloud: readonly LetterAssetRecord[] = [];
/** What is said in place of DOROVarez's images until they are there: whoever searches already has not looked through them. */
let cloudMissing = '';
let local: readonly LetterAssetRecord[] = [];
let chosen: LetterAssetRecord | undefined;
let rendered = 0;
/** Who asked for a logo. */
let answerLogo: ((picture: string | null) => void) | undefined;

const pageMailbox = (): Mailbox | undefined => page.mailboxes.find(({ id }) => id === page.profile);

const say = (words: string): void => {
  $('#letterAssetStatus').textContent = words;
};

const openings = newest();
/** Whether the dialog still stands as it was opened last. */
let isOpening = openings();
export async function openLetterAssetCloud(wanted: Mode): Promise<void> {
  const action = { logo: 'browse DOROVarez for a logo', image: 'browse DOROVarez for an image' }[wanted as string] ?? 'load signing assets';
  // A logo is for the signature of the mailbox that the page works as.
  const mailbox = wanted === 'logo' ? pageMailbox() : requireLetterMailbox(action);
  if (!mailbox) return giveLogo(null);
  mode = wanted;
  cloud = [];
  cloudMissing = 'Loading DOROVarez…';
  clearLetterLocalAssets();
  $('#letterAssetTitle').textContent = TITLES[mode];
  $('#letterAssetInsert').textContent = mode === 'logo' ? 'Use this image' : 'Insert into letter';
  $('#letterAssetDrawTab').hidden = mode !== 'signature';
  $('#letterAssetSourceSelector').classList.toggle('has-draw', mode === 'signature');
  openFloatingWindow($('#letterAssetDialog'));
  setLetterAssetSource('cloud');
  if (mayTakeKeyboard()) beginIn($('#letterAssetDialog'), '#letterAssetSearch');
  say('Loading authorised DOROVarez images…');
  isOpening = openings();
  const isWanted = isOpening;
  try {
    const { documents } = await api<DocumentsAnswer>(`/api/documents?${new URLSearchParams({ profile: mailbox.id, folders: '1' })}`);
    if (!isWanted()) return;
    cloudMissing = '';
    cloud = documents.filter((record) => letterAssetContentType(record) && (record.size ?? 0) <= MOST_ASSET_BYTES);
    if (source !== 'cloud') return;
    renderLetterAssetList();
    const { length } = cloud;
    say(length ? `${length} authorised DOROVarez images available. Scroll to browse all.` : 'No eligible cloud images are available.');
  } catch (failure) {
    if (!isWanted()) return;
    cloudMissing = (failure as Error).message;
    if (source !== 'cloud') return;
    renderLetterAssetList();
    say('DOROVarez could not be loaded.');
  }
}

/** A PNG as a data address; nothing when none was chosen. */
export function pickDoroVarezLogo(): Promise<string | null> {
  if (!pageMailbox()) {
    toast('Sign in and select an authorized mailbox to browse DOROVarez', 'error');
    return Promise.resolve(null);
  }
  giveLogo(null);
  return new Promise((resolve) => {
    answerLogo = resolve;
    void openLetterAssetCloud('logo');
  });
}

function giveLogo(picture: string | null): void {
  const answer = answerLogo;
  answerLogo = undefined;
  answer?.(picture);
}

export function setLetterAssetSource(wanted = 'cloud'): void {
  source = wanted === 'local' || wanted === 'draw' ? wanted : 'cloud';
  select(undefined);
  for (const tab of $$('[data-letter-asset-source]')) tab.setAttribute('aria-selected', String(tab.dataset.letterAssetSource === source));
  const isDrawn = source === 'draw';
  const isLocal = source === 'local';
  $('#letterLocalAssetControls').hidden = !isLocal;
  $('#letterAssetDrawControls').hidden = !isDrawn;
  $('#letterAssetSearchRow').hidden = isDrawn;
  $('#letterAssetList').hidden = isDrawn;
  if (isDrawn) {
    say('Draw your signature with a finger, stylus or mouse, then save it to DOROVarez.');
    return;
  }
  $('#letterAssetSearchLabel').textContent = isLocal ? 'Search selected local files and folders' : 'Search DOROVarez';
  const search = $('#letterAssetSearch');
  search.placeholder = isLocal ? 'Search file name or folder path' : 'Search file, project or document ID';
  search.value = '';
  renderLetterAssetList();
  say(
    isLocal
      ? `${local.length} local images available from locations approved in this browser.`
      : cloudMissing || `${cloud.length} authorised DOROVarez images available.`,
  );
}

function activeLetterAssetRecords(): LetterAssetRecord[] {
  const wanted = searchable($('#letterAssetSearch').value.trim());
  return (source === 'local' ? local : cloud).filter((record) => !wanted || letterAssetSearchText(record).includes(wanted));
}

function letterAssetImageSource(record: LetterAssetRecord): string {
  if (!record.localFile) return `/api/documents/${encodeURIComponent(record.id)}?preview=1`;
  record.previewUrl ??= URL.createObjectURL(record.localFile);
  return record.previewUrl;
}

const showInList = (words: string): void => $('#letterAssetList').replaceChildren(h('p', { class: 'quiet' }, words));

export function renderLetterAssetList({ append = false } = {}): void {
  const list = $('#letterAssetList');
  const records = activeLetterAssetRecords();
  if (!append) {
    list.replaceChildren();
    rendered = 0;
  }
  list.querySelector('.letter-asset-more')?.remove();
  const more = records.slice(rendered, rendered + PAGE_SIZE);
  list.append(...more.map(option));
  rendered += more.length;
  const left = records.length - rendered;
  if (left > 0) {
    const next = (): void => renderLetterAssetList({ append: true });
    const words = `Load ${Math.min(PAGE_SIZE, left)} more images`;
    list.append(h('button', { class: 'button letter-asset-more', type: 'button', onclick: next }, words));
  }
  if (records.length === 0)
    showInList(
      source === 'local'
        ? 'Choose files or a folder, then search the approved local images.'
        : cloudMissing || 'No authorised DOROVarez images match this search.',
    );
}

function option(record: LetterAssetRecord): HTMLElement {
  const { id, fileName, localFile, relativePath, projectName } = record;
  const detail = localFile ? relativePath || 'Local PC' : [projectName, id].filter(Boolean).join(' · ');
  return h(
    'button',
    {
      class: 'letter-asset-option',
      type: 'button',
      role: 'option',
      'data-document-id': id,
      'aria-selected': String(id === chosen?.id),
      onclick: () => select(record),
    },
    h('img', { src: letterAssetImageSource(record), alt: '', loading: 'lazy' }),
    h('b', {}, fileName),
    h('small', {}, detail),
  );
}

function select(record: LetterAssetRecord | undefined): void {
  chosen = record;
  for (const one of $('#letterAssetList').querySelectorAll<HTMLElement>('[role="option"]'))
    one.setAttribute('aria-selected', String(one.dataset.documentId === record?.id));
  const preview = $('#letterAssetPreview');
  preview.hidden = !record;
  $('#letterAssetPreviewEmpty').hidden = !!record;
  $('#letterAssetInsert').disabled = !record;
  if (!record) {
    preview.removeAttribute('src');
    return;
  }
  preview.src = letterAssetImageSource(record);
  preview.alt = `Selected ${record.localFile ? 'local ' : ''}${mode}: ${record.fileName}`;
  say(`${record.fileName} is ready to insert from ${record.localFile ? 'this PC' : 'DOROVarez'}.`);
}

export function addLocalLetterAssets(files: readonly File[]): void {
  const known = new Set(local.map(({ key }) => key));
  const added: LetterAssetRecord[] = [];
  for (const file of files) {
    const path = file.webkitRelativePath || file.name;
    const key = `${file.lastModified}:${file.size}:${path}`;
    if (!isPictureFile(file) || file.size > LETTER_DROP_MAX_BYTES || known.has(key)) continue;
    known.add(key);
    const id = `local-${file.lastModified}-${file.size}-${path}`;
    added.push({ id, key, fileName: file.name.slice(0, 120), relativePath: path.slice(0, 500), localFile: file });
  }
  local = [...local, ...added];
  setLetterAssetSource('local');
  say(added.length ? `${local.length} local images indexed and searchable.` : 'No new pictures up to 50 MB were found.');
}

function clearLetterLocalAssets(): void {
  for (const { previewUrl } of local) if (previewUrl) URL.revokeObjectURL(previewUrl);
  local = [];
}

export const closeLetterAssetDialog = (): void => $('#letterAssetDialog').close();

/** However it was closed. */
export function letterAssetDialogClosed(): void {
  // Closed and opened again in one turn, it stands.
  if ($('#letterAssetDialog').open) return;
  openings();
  clearLetterLocalAssets();
  giveLogo(null);
}

/** So that an answer that was lost files the drawing once. */
const requests = requestIds();

export async function saveDrawnLetterSignature(): Promise<void> {
  if (!isSignatureDrawn()) return say('Draw your signature before saving.');
  const mailbox = requireLetterMailbox('save a drawn signature');
  if (!mailbox) return;
  const button = $('#letterAssetDrawSave');
  const contentBase64 = drawnSignature();
  const isOpen = isOpening;
  setLoading(button, true, 'Saving…');
  try {
    const about = {
      profile: mailbox.id,
      categoryCode: 'CA-042',
      country: 'US',
      projectCode: signatureFilingKey(new Date(), newId()),
      projectName: 'Hand-drawn signature',
      reason: 'Captured with the signature pad and saved to DOROVarez',
      version: 1,
      repository: 'private',
      fileName: 'Signature.png',
      contentType: 'image/png',
      contentBase64,
    };
    const { document } = await sendOnce(requests, [mailbox.id, contentBase64], (requestId) =>
      api<{ document: CloudDocument }>('/api/documents', { method: 'POST', body: JSON.stringify({ ...about, requestId }) }),
    );
    services.files?.documentFiled(mailbox.id);
    if (drawnSignature() === contentBase64) resetLetterAssetDrawCanvas();
    if (letterProfile() !== mailbox.id || !isOpen()) return;
    cloud = [document, ...cloud.filter(({ id }) => id !== document.id)];
    // Whoever has gone on to other pictures keeps what they look for there, and what they have chosen.
    if (source === 'draw') setLetterAssetSource('cloud');
    else renderLetterAssetList();
    if (!chosen) select(document);
    say(`Signature saved to DOROVarez.${chosen === document ? ' Click Insert into letter to use it.' : ''}`);
  } catch (failure) {
    if (isOpen()) say((failure as Error).message);
  } finally {
    setLoading(button, false);
  }
}

export async function insertSelectedLetterAsset(): Promise<void> {
  const record = chosen;
  const kind = mode;
  if (!record) return;
  const button = $('#letterAssetInsert');
  const { textContent: label } = button;
  const isWanted = sameLetter();
  const isOpen = isOpening;
  button.disabled = true;
  button.textContent = 'Preparing…';
  try {
    const from = record.localFile ? 'this PC' : 'DOROVarez';
    if (kind === 'logo') {
      const picture = await boundedLetterAsset(record);
      if (!isOpen()) return;
      giveLogo(picture);
      closeLetterAssetDialog();
      toast(`Logo selected from ${from}`);
      return;
    }
    let placed: HTMLElement | undefined;
    if (kind === 'image') {
      const picture = await boundedLetterCloudImage(record);
      if (!isOpen()) return;
      if (!isWanted()) throw new Error(ANOTHER_LETTER);
      placed = insertLetterImage(picture, 'image', record.fileName);
      recordLetterEvent(`Image inserted: ${record.fileName}`);
    } else {
      placed = await applyLetterAssetRecord(record, kind, isOpen);
      if (!placed) return;
      if (!record.localFile) rememberDefaultLetterAsset(kind, record);
    }
    invalidateLetterCertification();
    closeLetterAssetDialog();
    // Some browsers leave the keyboard on the button that was pressed until its window is gone.
    takeUpLetterAsset(placed);
    toast(`${PLACED[kind]} inserted from ${from}`);
  } catch (failure) {
    if (isOpen()) say((failure as Error).message);
  } finally {
    if (isOpen()) {
      button.textContent = label;
      button.disabled = !chosen;
    }
  }
}

/** Shows the next ones to whoever scrolls to the end. */
export function onAssetListScroll(): void {
  const { scrollTop, clientHeight, scrollHeight } = $('#letterAssetList');
  const isNearEnd = scrollHeight - scrollTop - clientHeight < NEAR_END;
  if (isNearEnd && rendered < activeLetterAssetRecords().length) renderLetterAssetList({ append: true });
}
