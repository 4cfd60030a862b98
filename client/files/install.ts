import type { MailMessage } from '#mail/services.ts';
import { addToPage } from '#page/add-to-page.ts';
import { api } from '#page/asking/api.ts';
import { closeOwnWindow, markOwnClose } from '#page/own-windows/leave.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { mailboxList } from '#page/people/mailbox-list.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { documentsRecord, tellFoldersChanged } from './changes.ts';
import { $ } from './dom.ts';
import { receivedAttachments } from './received-attachments.ts';
import type { CloudDocument, DocumentsAnswer } from './rules/filed-documents.ts';
import { state } from './state.ts';
import { chooseStore, storeMailbox } from './store-mailbox.ts';

const gallery = onFirstUse(() => import('./gallery.ts'));
const inlineAttachments = onFirstUse(() => import('./inline-attachments.ts'));

/** What the reader shows. The page's own record may name the next message already. */
let shown: MailMessage | undefined;

services.attachments = {
  async renderAttachments(message) {
    shown = message;
    // Until its own are there, nothing of the last message stands below this one.
    $('#attachmentList').hidden = true;
    // Without its cards a message would look as if it had brought nothing.
    const { renderAttachments } = await gallery();
    if (shown === message) renderAttachments(message);
  },
  previewLocalAttachment: async (item) => (await import('./local-preview.ts')).previewLocalAttachment(item),
  openPdf: async (...asked) => (await import('./pdf.ts')).openPdf(...asked),
  showPdf(container, address) {
    const pdf = import('./pdf.ts');
    const win = container.closest('dialog');
    const printing = win && import('./print-pdf.ts').then(({ printPdf }) => printPdf(win, container));
    void pdf.then(({ renderRemotePdf }) => renderRemotePdf(address, container, true));
    return {
      end() {
        void pdf.then(({ closePdf }) => closePdf(container));
        void printing?.then((end) => end());
      },
      mayEnd: async () => (await pdf).mayDropForm(container),
      save: async (name) => (await pdf).savePdf(container, address, name),
    };
  },
  previewCloudImage: async (...picture) => (await import('./local-preview.ts')).previewCloudImage(...picture),
};

window.zuntBindInlineAttachments = (document, attachments) => {
  if (!shown) return;
  const items = receivedAttachments(attachments, shown, state.profile);
  void inlineAttachments().then(({ bindInlineAttachments }) => bindInlineAttachments(document, items));
};

const preview = () => import('./file-preview.ts');

const SEARCHED = ['fileName', 'projectName', 'category', 'categoryCode', 'isoReference', 'reason', 'editor'] as const;
const documentsOf = mailboxList<CloudDocument>(
  documentsRecord,
  async (profile) => (await api<Partial<DocumentsAnswer>>(`/api/documents?profile=${encodeURIComponent(profile)}`)).documents,
);

const folders = onFirstUse(() => import('./folders/window.ts'));
const cards = onFirstUse(() => import('./document-cards.ts'));

async function showFolders(): Promise<void> {
  try {
    await (await folders()).showFolders();
  } catch (failure) {
    $('#cloudStatus').textContent = 'The folders could not be loaded. Refresh to try again.';
    throw failure;
  }
}

async function loadDocuments(): Promise<void> {
  state.unreadDocuments = '';
  const shown = showFolders();
  const { loadDocumentList } = await import('./documents.ts');
  const isLoaded = await loadDocumentList();
  await shown;
  if (isLoaded) documentsOf.take(state.documentsProfile, state.documents);
  if (!$('#documentList').hidden) await showFolders();
}

services.files = {
  prepare: folders,
  loadDocuments,
  previewDocument: async (...shown) => (await cards()).previewDocument(...shown),
  documentFiled(mailbox) {
    documentsOf.forget();
    tellOtherWindows('record-saved', { record: documentsRecord(mailbox) });
    // What comes from a chat lies there as well.
    tellFoldersChanged(mailbox);
  },
  keepHome: async ({ profile }) => (await import('./device-keys.ts')).keepOnComputer(window.zuntDesktop?.cloudSync, profile()),
};

addToPage({
  views: {
    documents: {
      pressed: (onRail) => onRail && openOwnWindow('documents', { profile: storeMailbox() }),
      load: () => services.files?.loadDocuments(),
    },
  },
  launch: [{ to: 'documents', asked: (query) => query.get('embed') === 'documents', open: () => services.shell?.showView('documents') }],
  search: {
    type: 'DOROVarez',
    symbol: 'i-file-text',
    find: async (words, profile) =>
      matching(await documentsOf.of(profile), words, (document) => SEARCHED.map((field) => document[field])).map((document) => ({
        title: document.fileName || document.projectName || 'Document',
        detail: [document.projectName, document.categoryCode].filter(Boolean).join(' · '),
        async open() {
          chooseStore(profile);
          services.shell?.showView('documents');
          await services.files?.previewDocument(document);
        },
      })),
  },
  controls: [
    ...(['#documentsBack', '#documentsClose'] as const).flatMap((control): WiringRow[] => [
      { control, event: 'wired', action: (_, button) => markOwnClose(button) },
      click(control, closeOwnWindow),
    ]),
    click('#driveButton', async () => (await import('./drive-panel.ts')).toggleDriveConnect()),
    click('#filePreviewClose', async () => (await preview()).closeFilePreview()),
    click('#filePreviewCopyLink', async () => (await preview()).copyFilePreviewLink()),
    {
      control: '#filePreviewDialog',
      event: 'cancel',
      async action(event) {
        event.preventDefault();
        (await preview()).closeFilePreview();
      },
    },
  ],
  mailboxChanged() {
    documentsOf.forget();
    chooseStore('');
    // Nobody looks at the files of the last mailbox any more.
    if (state.view === 'documents') void loadDocuments();
  },
  started() {
    void import('./page-drop.ts').then(({ installPageDrop }) => installPageDrop());
    if (!window.zuntDesktop?.cloudSync?.home || APP_EMBED) return;
    void services.files?.keepHome({ api, profile: () => state.profile }).catch(() => {});
  },
});
