import '../../client/core/start/client-errors.ts';
import '../../client/files/install.ts';
import '../../client/identity/install.ts';
import '../../client/identity/settings/install.ts';
import '../../client/mail/install.ts';
import { start } from '../../client/core/start/start.ts';
import { installWindows } from '../../client/windows/install.ts';

installWindows();
start();
