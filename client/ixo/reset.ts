// A new beginning: for another task, another mailbox or another person. What was under way finds itself late and goes.
import { whenSignedOut } from '#windows/channel.ts';
import { clearPendingAttachment } from './attachment.ts';
import { emptyBubble } from './bubble.ts';
import { hideConfirm, unsentMessage } from './confirm.ts';
import { conversation, isSignInShown } from './conversation.ts';
import { forgetMailboxes } from './mailbox.ts';
import { clearPreview } from './offer.ts';
import { closeFloating, isWorkspace } from './panel.ts';
import { parts } from './parts.ts';
import { showBubble } from './talk.ts';
import { hush } from './voice/hush.ts';
import { armGestureFallback, startListening } from './voice/listening.ts';
import { voice } from './voice/voice.ts';

function begin(): void {
  conversation.generation++;
  conversation.history = [];
  conversation.pageAsked = undefined;
  conversation.asked = '';
  clearPendingAttachment();
  hideConfirm();
  clearPreview();
}

export function selectTaskMode(task: boolean): void {
  if (isWorkspace() || task === conversation.taskMode) return;
  const unsent = unsentMessage();
  conversation.taskMode = task;
  begin();
  if (unsent) showBubble(unsent);
  parts.taskToggle.ariaPressed = String(task);
  parts.taskToggle.textContent = task ? 'Current task' : 'Platform help';
}

function resetConversation(): void {
  closeFloating();
  begin();
  emptyBubble();
  hush();
  parts.input.value = '';
  selectTaskMode(false);
}

/** The same person goes on: what they were typing, or had just asked, is still theirs. */
function resetAround(): void {
  const words = isSignInShown() ? '' : parts.input.value || conversation.asked;
  const unsent = isSignInShown() ? '' : unsentMessage();
  resetConversation();
  parts.input.value = words;
  if (unsent) showBubble(unsent);
}

/** What belonged to one person or mailbox never shows to the next. */
export function resetWithThePage(): void {
  // The page has started, however late, or a session that had ended goes on. For anybody else it is loaded anew.
  addEventListener('ixo:signed-in', () => {
    resetAround();
    forgetMailboxes();
  });
  // They opened a mail of their other mailbox.
  addEventListener('ixo:profile-changed', resetAround);
  // They went in another window, and this page may wait for them.
  whenSignedOut(() => {
    voice.active = false;
    resetConversation();
  });
  let wasShown = isSignInShown();
  new MutationObserver(() => {
    const isShown = isSignInShown();
    if (isShown) resetConversation();
    else if (wasShown && voice.active) {
      startListening();
      armGestureFallback();
    }
    wasShown = isShown;
  }).observe(document.body, { attributeFilter: ['class'] });
}
