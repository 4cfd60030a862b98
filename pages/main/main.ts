import '#main/start/client-errors.ts';
import '#files/install.ts';
import '#identity/install.ts';
import '#identity/settings/install.ts';
import '#mail/install.ts';
import '#main/install.ts';
import { start } from '#main/start/start.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
start();
