import '../../client/identity/install.ts';
import { loadMessages } from '../../client/mail/list.ts';

void loadMessages();
