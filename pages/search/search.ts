import { followSignOut } from '#identity/session-news.ts';
import { installSearchWindow } from '#search/window.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
installSearchWindow();
