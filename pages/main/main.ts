import '../../client/identity/install.ts';
import '../../client/identity/settings-bridges.ts';
import { loadMessages } from '../../client/mail/list.ts';

void loadMessages();
