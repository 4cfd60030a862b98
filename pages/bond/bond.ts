import { startBondPage } from '#exchange/bond/page.ts';
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { installWindows } from '#windows/install.ts';
import { ipadHome } from '#windows/ipad-home.ts';

installWindows();
ipadHome();
showTitleBar();
followSignOut();
startBondPage(async (...asked) => (await import('#files/pdf.ts')).openPdf(...asked));
