// His panel in a window of its own: one that stays above all others, or one of the desktop app's.
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { conversation, isOccupied, isSignInShown, sameConversation } from './conversation.ts';
import { openIxoPreview } from './offer.ts';
import { floatIn, focusInput, isPanelOpen, isWorkspace } from './panel.ts';
import { parts } from './parts.ts';

/** With the page's look: the small window has no sheet of its own. */
const SHEET = '/ixo/widget';

/** The desk lifts nothing out of a page that came over a line without encryption. */
export const canPopOut = (): boolean =>
  !isWorkspace() &&
  ((location.protocol === 'https:' && window === window.top && 'documentPictureInPicture' in window) ||
    !!window.zuntDesktop?.openWindow ||
    !!window.zuntNativeDesktop?.());

export async function popOut(): Promise<void> {
  if (window.zuntNativeDesktop?.()) {
    // The new window begins a conversation of its own, so nothing may be left behind here.
    if (!isOccupied() && !conversation.attachment && parts.confirm.hidden) openIxoPreview('helper', window, 'IXO');
    return;
  }
  const isWanted = sameConversation();
  parts.popOut.disabled = true;
  try {
    const shown = await window.zuntWindows?.detach('ixo-chat', parts.panel, {
      width: 340,
      height: 480,
      styles: [SHEET],
      onRestore() {
        floatIn(undefined);
        if (isPanelOpen() && !isSignInShown()) focusInput();
      },
    });
    if (!shown || shown.closed) return;
    if (!isWanted() || !isPanelOpen() || isSignInShown()) shown.close();
    else {
      floatIn(shown);
      (writesOn() ?? parts.input).focus();
    }
  } finally {
    parts.popOut.disabled = false;
  }
}
