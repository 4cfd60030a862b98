// The messenger's drawing half.
import { $ } from '../dom.ts';
import type { InstallMessagesWindow } from '../services.ts';
import { showActions } from './actions-sheet.ts';
import { refreshCalls } from './call-log.ts';
import { installChatList, renderChatList } from './chat-list.ts';
import { installConversation, redraw, renderConversation, replaceMessage } from './conversation.ts';
import { composerState, showDraft, tellTyping } from './draft-bar.ts';
import { take } from './given.ts';
import { onPhoneChange, touches } from './phone.ts';
import { keepFoot } from './reading-place.ts';
import { installRipple } from './ripple.ts';
import { showStatus } from './status.ts';
import { upload } from './upload.ts';

export const installMessagesWindow: InstallMessagesWindow = (services) => {
  take(services);
  installRipple();
  installConversation();
  installChatList();
  keepFoot();
  onPhoneChange(redraw);

  const box = $('#teamMessageBody');
  const files = $('#teamMessageAttachmentList');
  $('#chatReplyCancel').addEventListener('click', services.endDraft);
  box.addEventListener('input', () => {
    tellTyping();
    composerState();
  });
  new MutationObserver(composerState).observe(files, { childList: true });
  // Lets a phone's keyboard go.
  $('#teamMessageList').addEventListener('pointerdown', () => {
    const { activeElement } = document;
    if (touches() && activeElement?.closest('#teamMessageForm')) (activeElement as HTMLElement).blur();
  });
  composerState();
  refreshCalls(renderChatList);
  return { renderConversation, showStatus, renderChatList, showActions, showDraft, upload, composerState, replaceMessage };
};
