// The rooms of this page. Their order counts: whoever stands first is asked first for a step back and for what the address wants, and
// comes first in the search.
import '#page/asking/client-errors.ts';
import '#identity/install.ts';
import '#identity/settings/install.ts';
import '#composer/install.ts';
import '#signature/install.ts';
import '#mail/install.ts';
import '#contacts/install.ts';
import '#identity-check/install.ts';
import '#company/install.ts';
import '#memberships/install.ts';
import '#files/install.ts';
import '#messenger/install.ts';
import '#backgrounds/install.ts';
import '#chat-ixo/install.ts';
import '#card-maker/install.ts';
import '#calls/install.ts';
import '#letter/install.ts';
import '#writing-aids/install.ts';
import '#main/install.ts';
import { start } from '#main/start/start.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
start();
