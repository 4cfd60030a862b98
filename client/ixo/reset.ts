// A new beginning: for another task, another mailbox or another person. What was under way finds itself late and goes.
import { clearPendingAttachment } from './attachment.ts';
import { hideConfirm } from './confirm.ts';
import { conversation } from './conversation.ts';
import { forgetMailboxes } from './mailbox.ts';
import { clearPreview } from './offer.ts';
import { closeFloating, isWorkspace } from './panel.ts';
import { parts } from './parts.ts';
import { emptyBubble } from './talk.ts';

function begin(): void {
  conversation.generation++;
  conversation.history = [];
  clearPendingAttachment();
  hideConfirm();
  clearPreview();
}

export function selectTaskMode(task: boolean): void {
  if (isWorkspace() || task === conversation.taskMode) return;
  conversation.taskMode = task;
  begin();
  parts.taskToggle.ariaPressed = String(task);
  parts.taskToggle.textContent = task ? 'Current task' : 'Platform help';
}

export function resetConversation(): void {
  closeFloating();
  begin();
  emptyBubble();
  parts.input.value = '';
  selectTaskMode(false);
}

/** What belonged to one person or mailbox never shows to the next. */
export function resetWithThePage(): void {
  addEventListener('ixo:signed-in', () => {
    resetConversation();
    forgetMailboxes();
  });
  addEventListener('ixo:profile-changed', resetConversation);
  new MutationObserver(() => {
    if (isSignInShown()) resetConversation();
  }).observe(document.body, { attributeFilter: ['class'] });
}

/** A sign-in covers the page. */
export const isSignInShown = (): boolean => document.body.classList.contains('login-active');
