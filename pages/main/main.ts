import { loadMessages } from '../../client/mail/list.ts';

void loadMessages();
