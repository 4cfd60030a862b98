// Filed documents as cards, and what opens when one is pressed.
import type { PendingCountersignature } from '#letter/rules/certificate.ts';
import { api } from '#page/asking/api.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { formatDate, withoutTurns } from '#page/drawing/format.ts';
import { listState } from '#page/drawing/list-state.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { type CloudDocument, documentSize, sharedDocuments } from './rules/filed-documents.ts';
import { state } from './state.ts';
import { storeMailbox } from './store-mailbox.ts';

const addressOf = ({ id }: CloudDocument): string => `/api/documents/${encodeURIComponent(id)}`;
const isPicture = ({ contentType = '' }: CloudDocument): boolean => contentType.startsWith('image/');
const nameOf = ({ fileName, projectName }: CloudDocument): string => withoutTurns(fileName || projectName || 'Document');

/** Draws what "Shared" shows, and tells how many there are. */
export function renderDocumentList(): number {
  const mailbox = storeMailbox();
  const isOwn = state.documentsProfile === mailbox;
  const documents = isOwn ? sharedDocuments(state.documents, mailbox, !!page.identity?.isAdmin) : [];
  const list = $('#documentList');
  list.querySelector('.state')?.remove();
  drawList(list, documents, { key: ({ id }) => id, mark: (record) => JSON.stringify(record), draw: (record) => documentCard(record) });
  if (documents.length === 0) list.append(whyEmpty(isOwn, state.unreadDocuments === mailbox));
  return documents.length;
}

function whyEmpty(isKnown: boolean, isUnread: boolean): HTMLElement {
  if (isKnown) return listState('Nothing shared yet', 'What others share with you, and you with them, will be here.', 'i-users');
  if (!isUnread) return h('p', { class: 'state' }, 'Loading…');
  return listState('No documents to show', 'They could not be loaded.', 'i-users', services.files?.loadDocuments);
}

export function documentCard(record: CloudDocument): HTMLElement {
  const name = nameOf(record);
  const code = h('img', { class: 'is-code', src: record.qrCodeUrl ?? '', alt: `QR code of ${name}`, loading: 'lazy' });
  // Not every browser shows every kind of picture.
  const picture = isPicture(record)
    ? orStandIn(h('img', { src: `${addressOf(record)}?preview=1`, alt: `Preview of ${name}`, loading: 'lazy' }), code)
    : code;
  const facts = [record.createdAt ? formatDate(record.createdAt, true) : record.date, documentSize(record.size)];
  const isMuseum = record.repository === 'museum';
  return h(
    'article',
    { class: 'document-card' },
    h(
      'button',
      {
        class: 'document-picture',
        type: 'button',
        'aria-label': `Open ${name} in preview`,
        title: `Open ${name}`,
        onclick: () => void previewDocument(record),
      },
      picture,
    ),
    h('h2', {}, name),
    h('p', { class: 'quiet' }, facts.filter(Boolean).join(' · ')),
    h('span', { class: `chip ${record.repository}` }, isMuseum ? 'Museum' : 'Private'),
    page.identity?.isAdmin && !isMuseum && accessEditor(record),
  );
}

function accessEditor(record: CloudDocument): HTMLElement {
  const ticks = page.mailboxes
    .filter(({ id }) => id !== record.ownerProfileId)
    .map(({ id, displayName, mailbox }) =>
      h(
        'label',
        { class: 'tick' },
        h('input', { type: 'checkbox', value: id, checked: record.accessProfileIds?.includes(id) }),
        displayName || mailbox || id,
      ),
    );
  const save = h('button', { class: 'button', type: 'button' }, 'Save shared access');
  save.addEventListener('click', async () => {
    const boxes = ticks.map((tick) => tick.querySelector('input')!);
    const offered = new Set(boxes.map(({ value }) => value));
    // Mailboxes of other people, which are not offered here, keep what they may see.
    const others = (record.accessProfileIds ?? []).filter((id) => !offered.has(id));
    const accessProfileIds = [...boxes.filter(({ checked }) => checked).map(({ value }) => value), ...others];
    setLoading(save, true);
    try {
      await api(`${addressOf(record)}/access`, {
        method: 'PUT',
        body: JSON.stringify({ accessProfileIds, seen: record.accessProfileIds ?? [] }),
      });
      toast('DOROVarez collaboration access saved');
      await services.files?.loadDocuments();
    } catch (failure) {
      toast((failure as Error).message, 'error');
    } finally {
      setLoading(save, false);
    }
  });
  return h('details', {}, h('summary', {}, 'Select collaborating users'), ...ticks, save);
}

export async function previewDocument(record: CloudDocument, detail = ''): Promise<void> {
  const address = addressOf(record);
  const name = nameOf(record);
  const preview = `${address}?preview=1`;
  if (isPicture(record)) return services.attachments?.previewCloudImage(name, preview, address);
  const { openFilePreview, showInPreview } = await import('./file-preview.ts');
  if (record.contentType !== 'application/pdf') {
    const isShown = /^(?:text\/plain|(?:audio|video)\/.+)$/.test(record.contentType ?? '');
    const isOpen = openFilePreview({ name, previewUrl: isShown ? preview : 'about:blank', downloadUrl: address, linkUrl: address });
    if (isOpen && !isShown) showInPreview('Download this file to open it in its application.');
    return;
  }
  if (!openFilePreview({ name, previewUrl: 'about:blank', downloadUrl: address, linkUrl: address, detail })) return;
  void askWhetherToSign(record).catch(() => {});
  const pages = h('div', { class: 'zunt-pdf-pages' });
  showInPreview(pages);
  const [{ closePdf, renderRemotePdf }, { printPdf }] = await Promise.all([import('./pdf.ts'), import('./print-pdf.ts')]);
  printPdf($('#filePreviewDialog'), pages);
  $('#filePreviewDialog').addEventListener('close', () => closePdf(pages), { once: true });
  await renderRemotePdf(preview, pages, true);
}

async function askWhetherToSign(record: CloudDocument): Promise<void> {
  const { pendingCountersignatures } = await askServer<{ pendingCountersignatures: PendingCountersignature[] }>('/api/documents?pending=1');
  if (!pendingCountersignatures.some(({ id }) => id === record.id)) return;
  const { offerCountersigning } = await import('./file-preview.ts');
  offerCountersigning(addressOf(record), `/verify/${encodeURIComponent(record.id)}`);
}
