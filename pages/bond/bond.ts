import { startBondPage } from '#exchange/bond/page.ts';
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { ipadHome } from '#windows/back/ipad-home.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
ipadHome();
showTitleBar();
followSignOut();
startBondPage(async (...asked) => (await import('#files/pdf.ts')).openPdf(...asked));
