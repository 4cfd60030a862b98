// The messenger's drawing half.
import { CHAT_WINDOW, COCKPIT_PART } from '#page/page-flags.ts';
import { installChatList, listedChats, renderChatList } from './chat-list/list.ts';
import { askWhichOne, installNewChat } from './chat-list/new-chat.ts';
import { installRipple } from './chat-list/ripple.ts';
import { showActions } from './conversation/actions-sheet.ts';
import { bringBackgrounds } from './conversation/backgrounds.ts';
import { installConversation, lastWords, redraw, renderConversation, replaceMessage, shownWith } from './conversation/conversation.ts';
import { keepFoot } from './conversation/reading-place.ts';
import { showStatus } from './conversation/status.ts';
import { $ } from './dom.ts';
import { take } from './given.ts';
import { refreshCalls } from './office-calls/call-log.ts';
import { onPhoneChange, writesByTouch } from './phone.ts';
import type { InstallMessagesWindow } from './services.ts';
import { installPhone } from './shell/phone-shell.ts';
import { composerState, sendWithEnter, showDraft, tellTyping } from './writing/draft-bar.ts';
import { upload } from './writing/upload.ts';

export const installMessagesWindow: InstallMessagesWindow = (services) => {
  take(services);
  installRipple();
  installConversation();
  installChatList();
  if (CHAT_WINDOW) {
    installNewChat();
    installPhone();
  }
  if (COCKPIT_PART) void import('./column/desk-column.ts').then(({ installDeskColumn }) => installDeskColumn());
  if (CHAT_WINDOW && !COCKPIT_PART) bringBackgrounds(services);
  keepFoot();
  onPhoneChange(redraw);

  const box = $('#teamMessageBody');
  const files = $('#teamMessageAttachmentList');
  $('#chatReplyCancel').addEventListener('click', () => {
    services.endDraft();
    box.focus({ preventScroll: true });
  });
  box.addEventListener('input', () => {
    tellTyping();
    composerState();
  });
  box.addEventListener('keydown', sendWithEnter);
  new MutationObserver(composerState).observe(files, { childList: true });
  // Lets a phone's keyboard go.
  $('#teamMessageList').addEventListener('pointerdown', () => {
    const { activeElement } = document;
    if (writesByTouch() && activeElement?.closest('#teamMessageForm')) (activeElement as HTMLElement).blur();
  });
  showDraft();
  refreshCalls(renderChatList);
  return {
    renderConversation,
    showStatus,
    renderChatList,
    listedChats,
    askWhichOne,
    showActions,
    showDraft,
    upload,
    composerState,
    replaceMessage,
    shownWith,
    lastWords,
  };
};
