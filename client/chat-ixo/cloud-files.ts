// The documents of the mailbox's file store: one press sends a file, or hands a picture to whoever asked for one.
import type { CloudDocument, DocumentsAnswer } from '#files/rules/filed-documents.ts';
import type { CloudMediaAnswer } from '#messenger/rules/records.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { field } from './box.ts';
import { chat } from './given.ts';
import { foundByName, isPicture, kindOf, ownNewestFirst, pictureAt } from './rules/cloud-files.ts';

const search = h('input', {
  class: 'input chat-cloud-search',
  type: 'search',
  placeholder: 'Search your files',
  'aria-label': 'Search your files',
  oninput: drawCloudFiles,
});
const list = h('div', { class: 'chat-cloud-list' });

export const cloudFiles = h(
  'section',
  { id: 'chatCloudFiles', class: 'chat-cloud-files', role: 'dialog', 'aria-label': 'DOROVarez', popover: 'auto' },
  h('header', {}, h('strong', {}, 'DOROVarez')),
  search,
  list,
);

const TILE_WIDTH = 240;
const PICKED_WIDTH = 1280;

const readings = newest();
/** Not known while they are on their way. */
let documents: readonly CloudDocument[] | undefined;
/** Who waits for a picture's address; without one, a file is sent. */
let picked: ((address: string) => void) | undefined;
const say = (words: string): void => list.replaceChildren(h('p', {}, words));

export async function showCloudFiles(pick?: (address: string) => void): Promise<void> {
  const isWanted = readings();
  picked = pick;
  const { profile } = chat.state;
  documents = undefined;
  search.value = '';
  say('Loading DOROVarez…');
  // It stands far from the button in the order of the keys.
  const isByKeys = !!document.activeElement?.matches('button:focus-visible');
  cloudFiles.showPopover();
  if (isByKeys) search.focus();
  try {
    const answer = await chat.api<Partial<DocumentsAnswer>>(`/api/documents?${new URLSearchParams({ profile, folders: '1' })}`);
    if (!isWanted()) return;
    documents = ownNewestFirst(answer.documents ?? [], profile);
    if (pick) documents = documents.filter(isPicture);
    drawCloudFiles();
  } catch (failure) {
    if (isWanted()) say((failure as Error).message);
  }
}

function drawCloudFiles(): void {
  if (!documents) return;
  const found = foundByName(documents, search.value);
  if (found.length > 0) list.replaceChildren(...found.map(tile));
  else say(documents.length > 0 ? 'No file of that name.' : 'No files in your DOROVarez yet.');
}

function tile(record: CloudDocument): HTMLButtonElement {
  const name = record.fileName || 'File';
  const look = isPicture(record)
    ? h('img', { src: pictureAt(record, TILE_WIDTH), alt: '', loading: 'lazy' })
    : h('span', {}, kindOf(record));
  const button = h('button', { type: 'button', 'aria-label': name, title: name }, look, h('span', {}, name));
  button.addEventListener('click', () => {
    if (!picked) return void sendCloudFile(record, button);
    cloudFiles.hidePopover();
    picked(pictureAt(record, PICKED_WIDTH));
  });
  return button;
}

/** On a line that gives no answer nobody waits longer before they hear of it. */
const ANSWER_MS = 20_000;

async function sendCloudFile({ id: document }: CloudDocument, pressed: HTMLButtonElement): Promise<void> {
  const { profile, messageTarget: target, messageSealed } = chat.state;
  if (!target) return;
  // Whoever looks for the next file meanwhile goes on.
  const isUntouched = untouched();
  const make = async () => {
    const body = JSON.stringify({ profile, target, document });
    const { media, name } = await chat.api<CloudMediaAnswer>('/api/messages/media/cloud', {
      method: 'POST',
      body,
      signal: AbortSignal.timeout(ANSWER_MS),
    });
    return { attachments: [{ media, name }] };
  };
  pressed.disabled = true;
  try {
    const message = { profile, target, body: '', sealed: messageSealed };
    await postChatMessage(chat.api, message, { make, wish: { ...message, document } });
    if (isUntouched()) {
      cloudFiles.hidePopover();
      goOnAt(field);
    }
    void chat.loadMessageLatest();
    await chat.loadTeamMessages();
  } catch (failure) {
    chat.toast((failure as Error).message, 'error');
  } finally {
    pressed.disabled = false;
  }
}
