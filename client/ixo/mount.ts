// Puts the assistant on the page and gives his controls their work. Once in a page, and for as long as it lives.
import { watchPage } from '#ui/watch-page.ts';
import { queueAttachment, removeAttachment, takeTyped } from './attachment.ts';
import { initAvatar } from './avatar.ts';
import { emptyBubble } from './bubble.ts';
import { startCarrying } from './carry.ts';
import { cancelled, confirmed } from './confirm.ts';
import { conversation, isOccupied } from './conversation.ts';
import { startLooking } from './gaze.ts';
import { goOnTypingIn } from './left-words.ts';
import { startNotices } from './notices.ts';
import { clearPreview, openOffered } from './offer.ts';
import { watchWork } from './page-at-work.ts';
import { closePanel, isWorkspace, leaveScreen, openPanel, typeOn } from './panel.ts';
import { addParts, parts } from './parts.ts';
import { canPopOut, popOut } from './pop-out.ts';
import { resetWithThePage, selectTaskMode } from './reset.ts';
import { scheduleNextWalk, startBlinking } from './rest.ts';
import { startStanding } from './standing.ts';
import { showBubble } from './talk.ts';
import { submitMessage } from './turn.ts';
import { secondThought } from './voice/hush.ts';
import { startVoice } from './voice/switch.ts';
import { cycleVoiceProfile } from './voice/voice-profile.ts';
import { rememberLatest } from './writing-place.ts';

export function mount(nonce: string): void {
  // The mark may have come after the script.
  if (document.body.dataset.ixoMount === '0') return;
  addWindowOpener(nonce);
  addParts();
  parts.typeToggle.addEventListener('click', () => openPanel());
  startCarrying();
  wirePanel();
  resetWithThePage();
  startBlinking();
  startLooking();
  initAvatar(nonce);
  startVoice();
  watchWork();
  addEventListener('ixo:open', () => openPanel());
  window.__ixoMirrorReply = (text, from = window) => {
    if (text.includes('?')) {
      conversation.pageAsked = from;
      // What a letter asked that is closed waits for no answer.
      from.addEventListener('pagehide', () => parts.answer.textContent === text && emptyBubble(), { once: true });
    }
    showBubble(text);
  };
  window.__ixoApplyVoiceAction = cycleVoiceProfile;
  window.__ixoHasSecondThought = () => !!secondThought();
  if (isWorkspace()) openPanel();
  else {
    startStanding();
    scheduleNextWalk();
    startNotices();
    // The chat's button called him before he was there.
    if (document.body.classList.contains('ixo-called')) openPanel();
  }
  dispatchEvent(new Event('ixo:mounted'));
}

/** Pages that aren't built with the client have no windows yet. */
function addWindowOpener(nonce: string): void {
  if (typeof window.zuntDesktopWindow === 'function' || document.querySelector('script[data-public-app-window]')) return;
  const script = Object.assign(document.createElement('script'), { src: '/public-app-window', nonce });
  script.dataset.publicAppWindow = '';
  document.head.append(script);
}

function wirePanel(): void {
  const { panel, attach, close, confirmNo, confirmYes, drop, fileClear, form, picker, previewNo, previewOpen, taskToggle } = parts;
  const pickFile = (): void => picker.click();
  close.addEventListener('click', closePanel);
  watchPage('.room-window, .zunt-attachment-viewer', leaveScreen);
  // The page's own windows stand in it before they open. One that comes by itself leaves the panel to whoever writes there.
  const opened = ({ target }: MutationRecord): boolean => (target as Element).matches('dialog[open]');
  new MutationObserver((changes) => {
    if (changes.some(opened) && !panel.contains(document.activeElement)) leaveScreen();
  }).observe(document, { subtree: true, attributeFilter: ['open'] });
  panel.addEventListener('pointerdown', rememberLatest, { capture: true });
  panel.addEventListener('keydown', (press) => {
    // In a window of his own Escape closes that.
    if (press.key !== 'Escape' || isWorkspace()) return;
    // Only he goes, not the window behind him.
    press.stopPropagation();
    closePanel();
  });
  taskToggle.hidden = isWorkspace();
  taskToggle.addEventListener('click', ({ detail }) => {
    if (!conversation.busy && !conversation.feedbackSubmitting) selectTaskMode(!conversation.taskMode);
    // On the button each blank of what is typed next would switch back. Who switched by a key stays there.
    if (detail) typeOn();
  });
  parts.popOut.hidden = !canPopOut();
  parts.popOut.addEventListener('click', popOut);
  confirmYes.addEventListener('click', confirmed);
  confirmNo.addEventListener('click', cancelled);
  previewOpen.addEventListener('click', openOffered);
  previewNo.addEventListener('click', clearPreview);
  for (const button of [attach, drop]) button.addEventListener('click', pickFile);
  picker.addEventListener('change', () => {
    const files = [...(picker.files ?? [])].slice(0, 1);
    picker.value = '';
    void queueAttachment(files);
  });
  fileClear.addEventListener('click', removeAttachment);
  form.addEventListener('submit', (sending) => {
    sending.preventDefault();
    // What is typed while he thinks stays where it is.
    if (isOccupied()) return;
    const typed = takeTyped();
    if (hasPasted) conversation.pasted.add(typed);
    hasPasted = false;
    void submitMessage(typed);
  });
  parts.input.addEventListener('input', (edit) => {
    const { inputType = '' } = edit as InputEvent;
    hasPasted = parts.input.value !== '' && (hasPasted || /^insertFrom(?:Paste|Drop|Yank)/.test(inputType));
  });
  goOnTypingIn(parts.input);
  for (const place of [panel, parts.character]) takeDrops(place);
}

let hasPasted = false;

function takeDrops(place: HTMLElement): void {
  place.addEventListener('dragover', (drag) => {
    if (!drag.dataTransfer?.types.includes('Files')) return;
    drag.preventDefault();
    drag.stopPropagation();
    drag.dataTransfer.dropEffect = 'copy';
  });
  place.addEventListener('drop', (drag) => {
    if (!drag.dataTransfer?.types.includes('Files')) return;
    drag.preventDefault();
    drag.stopPropagation();
    void queueAttachment([...drag.dataTransfer.files]);
  });
}
