// The messenger's data half as one piece, loaded when somebody first reads or writes.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { renderChatAvatar } from './avatar.ts';
import { chatEntries } from './chat-list/entries.ts';
import { loadMessageLatest } from './chat-list/latest.ts';
import { chatSearch } from './chat-window.ts';
import { closeChat, selectChat, showWays } from './choose-chat.ts';
import {
  cancelForward,
  chooseMessage,
  messageForwardable,
  messageIconButton,
  showChosenMessage,
  startForward,
} from './conversation/message-actions.ts';
import { loadTeamMessages, showChanged } from './conversation/read.ts';
import { $ } from './dom.ts';
import { invitationCard } from './invitations/card.ts';
import { beside, openChatMeeting } from './office-calls/open-meeting.ts';
import { startChatCall } from './office-calls/outgoing-call.ts';
import { chatEntryMatches } from './rules/entries.ts';
import { state } from './state.ts';
import { showSticker3d } from './stickers/sticker-3d.ts';
import { giveToView } from './the-view.ts';
import { newestWords } from './writing/leaving.ts';
import { beginDraft, endDraft } from './writing/writing-box.ts';
import './messages.css';
// The office shows its chats before the column's own script is there.
import './column/column.css';

export { createMessageGroup } from './chat-list/new-group.ts';
export { startChatWindow } from './chat-window.ts';
export { openConversation } from './choose-chat.ts';
export { sendChatInvitation, toggleChatInvite } from './invitations/panel.ts';
export { endFromBar, joinChatCall, startChatCall } from './office-calls/outgoing-call.ts';
export { sendComposeToTeam } from './writing/compose-to-team.ts';
export { sendToGuest } from './writing/guest.ts';
export { sendWhatWaits } from './writing/leaving.ts';
export { onTeamMessageSubmit, photographForTeam, stageTeamMessageFiles } from './writing/send.ts';
export { cancelForward, closeChat, loadTeamMessages, selectChat };

beside.openChat = (key) => {
  const entry = chatEntries().find((one) => one.key === key);
  if (entry && state.chatEntry?.key !== key) void selectChat(entry, { isPicked: false });
};
giveToView({
  $,
  api,
  state,
  toast,
  loadTeamMessages,
  openChatMeeting,
  invitationCard,
  showSticker3d,
  startChatCall,
  chooseMessage,
  messageIconButton,
  messageForwardable,
  startForward,
  showChosenMessage,
  showChanged,
  newestWords,
  beginDraft,
  endDraft,
  renderChatAvatar,
  chatEntries,
  chatEntryMatches,
  selectChat,
  showWays,
  closeChat,
  loadMessageLatest,
  chatSearch,
  newContact: () => void openOwnWindow('contacts', { step: 'new' }),
});
