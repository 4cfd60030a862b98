// The window that attaches a document of the mailbox's DOROVarez.
import { searchable } from '#page/rules/searchable.ts';
import './cloud-attach.css';
import type { CloudDocument } from '#files/rules/filed-documents.ts';
import { api } from '#page/asking/api.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { toast } from '#page/drawing/toast.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, shownMessage } from '../message.ts';
import { composeNotice, takeNoticeBack } from '../notice.ts';
import { LARGEST_FILE } from '../rules/attachment-limits.ts';
import { returnToWriting } from '../text/editor.ts';
import { giveFiles } from './attachments.ts';

/** What the window offers, and the message that it was opened for. A row stays what it is while others are looked for. */
let documents: readonly { words: string; row: HTMLElement }[] = [];
let message: ComposeMessage | undefined;
const readings = newest();

async function openComposeCloudAttach(): Promise<void> {
  const isWanted = readings();
  message = shownMessage();
  if (!message) return;
  documents = [];
  $('#composeCloudAttachSearch').value = '';
  $('#composeCloudAttachList').replaceChildren('Loading DOROVarez…');
  // From the menu's entry, which goes, nobody would find back into their text.
  returnToWriting();
  openFloatingWindow($('#composeCloudAttachDialog'));
  $('#composeCloudAttachSearch').focus();
  try {
    const answer = await api<{ documents?: CloudDocument[] }>(
      `/api/documents?${new URLSearchParams({ profile: message.profile, folders: '1' })}`,
    );
    if (!isWanted()) return;
    documents = (answer.documents ?? [])
      .filter(({ size = 0 }) => size <= LARGEST_FILE)
      .map((record) => ({ words: searchable(`${record.fileName}\n${record.projectName ?? ''}\n${record.id}`), row: row(record) }));
    renderComposeCloudAttachList();
  } catch (failure) {
    if (isWanted()) $('#composeCloudAttachList').replaceChildren((failure as Error).message);
  }
}

function renderComposeCloudAttachList(): void {
  const words = searchable($('#composeCloudAttachSearch').value.trim());
  const found = documents.filter((one) => one.words.includes(words)).map(({ row }) => row);
  const none = h('p', { class: 'compose-cloud-attach-empty' }, 'No matching DOROVarez documents.');
  $('#composeCloudAttachList').replaceChildren(...(found.length > 0 ? found : [none]));
}

function row(record: CloudDocument): HTMLElement {
  const { id, fileName, projectName, size = 0 } = record;
  const attach = h('button', { class: 'button secondary-button', type: 'button' }, 'Attach');
  attach.addEventListener('click', () => void attachCloudDocument(record));
  const about = `${projectName || id} · ${Math.max(1, Math.round(size / 1000))} KB`;
  return h(
    'div',
    { class: 'compose-cloud-attach-item' },
    h('span', { class: 'compose-cloud-attach-item-name' }, h('strong', {}, fileName), h('small', {}, about)),
    attach,
  );
}

async function attachCloudDocument({ id, fileName, contentType }: CloudDocument): Promise<void> {
  const coming = `Attaching ${fileName}…`;
  // Whoever writes on meanwhile does so in the message.
  $('#composeCloudAttachDialog').close();
  composeNotice(coming);
  try {
    await giveFiles(message, async () => {
      const bytes = await fetchFile(`/api/documents/${encodeURIComponent(id)}`, { cache: 'no-store' }).catch(() => {
        throw new Error(`Could not attach ${fileName}`);
      });
      return [new File([bytes], fileName, { type: contentType || 'application/octet-stream' })];
    });
  } catch (failure) {
    // Whoever writes on looks up later, and would send the message without it.
    toast((failure as Error).message, 'error', 0);
  } finally {
    takeNoticeBack(coming);
  }
}

export const cloudAttachControls: readonly WiringRow[] = [
  click('#composeCloudAttachButton', openComposeCloudAttach),
  click('#composeCloudAttachClose', () => $('#composeCloudAttachDialog').close()),
  { control: '#composeCloudAttachSearch', event: 'input', action: renderComposeCloudAttachList },
  {
    control: '#composeCloudAttachSearch',
    event: 'keydown',
    action(event) {
      const { key, isComposing } = event as KeyboardEvent;
      const [only, another] = $('#composeCloudAttachList').querySelectorAll('button');
      if (key === 'Enter' && !isComposing && !another) only?.click();
    },
  },
];
