import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { addWiring } from '#page/wiring.ts';
import { bindComposerActionGlass } from './action-glass.ts';
import { closeOpenMessage, onMailChanged } from './actions.ts';
import { hasNoList, renderMessages, showNoList } from './list.ts';
import { loadMessages } from './load.ts';
import { combinedMail, workAs, workAsHome, workAsShown } from './mailbox.ts';
import { mailboxSelectOptions, renderMailbox, showMailboxChoice, switchActiveMailbox } from './mailbox-choice.ts';
import { setReaderFullSize, showWaitingReader } from './reader-pane.ts';
import { readerServices } from './reader-services.ts';
import { mailWiring } from './wiring.ts';

services.mail = {
  loadMessages,
  renderMessages,
  showNoList,
  hasNoList,
  renderMailbox,
  mailboxSelectOptions,
  showMailboxChoice,
  switchActiveMailbox,
  workAsHome,
  workAs,
  workAsShown,
  combinedMail,
  closeOpenMessage,
  setReaderFullSize,
  bindComposerActionGlass,
  ...readerServices,
};
addWiring(mailWiring);
// The window of one message has nothing else to show meanwhile.
if (APP_EMBED === 'message') showWaitingReader();
hearOtherWindows('mail-changed', onMailChanged);
