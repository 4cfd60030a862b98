// The file that goes with the next question. About the platform he reads it at once; in a task it waits for the person's words.
import { fileBase64 } from '#page/files/file-data.ts';
import { emptyBubble } from './bubble.ts';
import { activeProfile, conversation, isFreeAgain, isOccupied } from './conversation.ts';
import { focusInput, openPanel, typeOn } from './panel.ts';
import { parts } from './parts.ts';
import { attachmentType, refusedFile } from './rules/attached-file.ts';
import { showBubble } from './talk.ts';
import { dropAttachment, submitMessage } from './turn.ts';
import { hush } from './voice/hush.ts';

/** Numbers the files chosen: one that is read too late is dropped. */
let chosen = 0;

/** What was typed, or the question that a file alone asks. */
export function takeTyped(): string {
  const typed = parts.input.value.trim();
  parts.input.value = '';
  return typed || (conversation.attachment ? 'Please read this attachment and explain what you find.' : '');
}

export function clearPendingAttachment(): void {
  chosen++;
  conversation.attachmentLoading = false;
  dropAttachment();
}

/** Without the file the conversation about it ends too. */
export function removeAttachment(): void {
  if (conversation.busy) return;
  clearPendingAttachment();
  conversation.history = [];
  emptyBubble();
  hush();
  typeOn();
}

export async function queueAttachment(files: readonly File[]): Promise<void> {
  const [file, another] = files;
  if (!file) return;
  if (another) return showBubble('Please attach one file at a time.');
  if (isOccupied()) return showBubble('Finish the current file or question first.');
  const refusal = refusedFile(file);
  if (refusal) return showBubble(refusal);

  const profile = activeProfile();
  const number = ++chosen;
  conversation.attachmentLoading = true;
  let contentBase64 = '';
  let isRead = true;
  try {
    contentBase64 = await fileBase64(file);
  } catch {
    isRead = false;
  }
  if (number !== chosen) return;
  conversation.attachmentLoading = false;
  if (profile !== activeProfile()) return;
  if (!isRead || !contentBase64) {
    showBubble(isRead ? 'This file is empty.' : "I couldn't read that file - try again?");
    return isFreeAgain();
  }

  if (!conversation.taskMode && conversation.attachment) {
    conversation.history = [];
    parts.answer.textContent = '';
  }
  conversation.attachment = { name: file.name, contentType: attachmentType(file), contentBase64 };
  parts.fileName.textContent = file.name;
  parts.file.hidden = false;
  openPanel();
  focusInput();
  if (conversation.taskMode) isFreeAgain();
  else await submitMessage(takeTyped());
}
