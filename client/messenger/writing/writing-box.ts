// The writing box with the reply or edit in progress. It shows what is written in the open chat; what is written in others waits there.
// What is sent leaves the box at the press, and comes back to its own chat when it could not go.

import { $ } from '../dom.ts';
import { chatKey } from '../place.ts';
import type { ChatDraft } from '../rules/records.ts';
import { joined, type TakenWords, type Try, type Words, type Written, withReturned } from '../rules/written.ts';
import { state } from '../state.ts';
import { drawnView } from '../the-view.ts';
import { keepWritten, readWritten } from './kept-writing.ts';
import { addPendingLines, showPendingChat } from './pending-lines.ts';
import { followPutWords, putWords } from './put-words.ts';
import { drawStagedFiles } from './staged-cards.ts';
import { bringBack, waitingFiles } from './staged-files.ts';

/** The chat that is written in, and whether there is one at all. */
let home = { chat: '', isChat: false };
/** What stood in the box when the edit in progress began. */
let before = '';
let tried: Try | undefined;
/** Edits of this chat that could not be made. */
let above: readonly Words[] = [];

/** Counts what was written. A word that was only mended is still what somebody wrote. */
let changes = 0;
const KEEP_AFTER_MS = 600;
let isToBeKept = false;
document.addEventListener('input', (event) => {
  if (event.target !== $('#teamMessageBody')) return;
  if ((event as InputEvent).inputType !== 'insertReplacementText') changes += 1;
  // A browser that crashes says nothing beforehand.
  if (isToBeKept) return;
  isToBeKept = true;
  setTimeout(() => {
    isToBeKept = false;
    keepWriting();
  }, KEEP_AFTER_MS);
});
followPutWords(() => {
  changes += 1;
});

/** Tells later whether the box is still as it is now. */
export function boxAsNow(): () => boolean {
  const [then, sealed] = [changes, !!state.messageSealed];
  return () => changes === then && !!state.messageSealed === sealed;
}

const written = (): Written => ({
  text: $('#teamMessageBody').value,
  draft: state.messageDraft,
  before,
  above,
  tried,
  // A prepared invitation holds a password, whether the seal is on just now or not.
  sealed: state.messageSealed || (!!state.posDemoInvitation && state.posDemoInvitationTarget === state.messageTarget) || undefined,
});

function show({ text, draft, before: displaced = '', tried: last }: Written): void {
  putWords(text);
  state.messageDraft = draft;
  before = displaced;
  tried = last;
  drawnView()?.showDraft();
}

/** Keeps what is in the box now. Call it after the seal was put on or taken off, too. */
export function keepWriting(): void {
  if (home.isChat) keepWritten(home.chat, written());
}

/** Whatever is sent from the chats goes encrypted from now on, or no longer. */
export function toggleSeal(): void {
  state.messageSealed = !state.messageSealed || undefined;
  keepWriting();
  drawnView()?.showDraft();
}

/** Begins a reply, or an edit of `text`. Either ends what was in progress. */
export function beginDraft(draft: ChatDraft, text = ''): void {
  endDraft();
  const box = $('#teamMessageBody').value;
  show(draft.editing ? { text, draft, before: box } : { text: box, draft });
}

/** Ends a reply, whose words stay, or an edit, which gives way to the words before it. */
export function endDraft(): void {
  if (state.messageDraft) show({ text: state.messageDraft.editing ? before : $('#teamMessageBody').value });
}

/** Ends the reply to a message that was answered in another way; its words stay. */
export function endReply(chat: string, replyTo: string): void {
  const there = chat === home.chat ? written() : readWritten(chat);
  if (there.draft?.replyTo !== replyTo) return;
  if (chat === home.chat) endDraft();
  keepWritten(chat, { ...there, draft: undefined });
}

/** Takes what is to be sent out of the box. */
export function takeWords(): TakenWords {
  const { text, draft, tried: last } = written();
  if (draft?.editing) endDraft();
  else show({ text: '' });
  keepWriting();
  // The button has gone with the words. Whoever pressed it writes on, and a phone's keyboard stays.
  if (document.activeElement === $('#teamMessageSend')) $('#teamMessageBody').focus({ preventScroll: true });
  return { text: text.trim(), draft, tried: last, left: $('#teamMessageBody').value };
}

/** Gives back to a chat what could not be sent from there. */
export function returnWords(chat: string, words: TakenWords): void {
  if (chat !== home.chat) {
    keepWritten(chat, withReturned(readWritten(chat), words));
    return;
  }
  const now = written();
  const next = withReturned(now, words);
  // What was meant to go encrypted still does.
  if (next.sealed) state.messageSealed = true;
  above = next.above ?? [];
  // Whoever writes on isn't disturbed by an edit that waits above the box.
  if (next.text !== now.text || next.draft !== now.draft || next.before !== now.before || next.tried !== now.tried) show(next);
  else drawnView()?.showDraft();
  keepWriting();
  showPendingChat();
}

const withoutEdit = ({ text, draft }: Words): void => {
  above = above.filter((one) => one.text !== text || one.draft?.editing !== draft?.editing);
};

/** Opens an edit again that could not be made. The one in progress waits in its place. */
function editAgain(edit: Words): void {
  withoutEdit(edit);
  if (state.messageDraft?.editing) {
    const { text, draft, sealed } = written();
    above = [...above, { text, draft, sealed }];
  }
  if (edit.sealed) state.messageSealed = true;
  beginDraft(edit.draft!, edit.text);
  $('#teamMessageBody').focus();
}

addPendingLines(() =>
  above.map((edit, index) => {
    const end = (work: (edit: Words) => void) => (): void => {
      work(edit);
      keepWriting();
      showPendingChat();
    };
    return {
      id: `edit ${index} ${edit.draft?.editing}`,
      news: 'Not changed',
      words: edit.text,
      choices: [
        ['Retry', end(editAgain)],
        ['Discard', end(withoutEdit)],
      ],
    };
  }),
);

/** The chat that `state` names is written in from now on. */
export function writeInOpenChat(): void {
  const chat = chatKey(state.messageTarget);
  if (chat === home.chat) return;
  keepWriting();
  // What was written before there was a chat to send it to goes along.
  const carried = home.isChat ? '' : $('#teamMessageBody').value;
  if (!home.isChat) for (const file of waitingFiles(chatKey(''))) file.chat = chat;
  home = { chat, isChat: state.messageTarget !== '' };
  const here: Written = home.isChat ? readWritten(chat) : { text: '' };
  // What was meant to go encrypted still does.
  if (here.sealed) state.messageSealed = true;
  above = here.above ?? [];
  show({ ...here, text: joined(here.text, carried) });
  drawStagedFiles();
  showPendingChat();
  if (here.files?.length) void bringBack(here.files, chat).then(drawStagedFiles);
}
