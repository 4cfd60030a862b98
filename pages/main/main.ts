import '../../client/core/client-errors.ts';
import '../../client/identity/install.ts';
import '../../client/identity/settings-bridges.ts';
import { start } from '../../client/core/start.ts';
import { loadMessages } from '../../client/mail/list.ts';
import type { MailServices } from '../../client/mail/services.ts';
import { services } from '../../client/page/services.ts';
import { installWindows } from '../../client/windows/install.ts';

installWindows();

const nothing = () => {};
services.mail = {
  loadMessages,
  renderMailbox: nothing,
  showMailboxChoice: nothing,
  mailboxSelectOptions: () => [],
} as unknown as MailServices;

start();
