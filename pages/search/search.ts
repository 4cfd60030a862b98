import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { installSearchWindow } from '#search/window.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
installSearchWindow();
