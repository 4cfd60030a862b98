import { startMarket } from '#exchange/market.ts';
import { installPageDrop } from '#files/page-drop.ts';
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
startMarket();
installPageDrop();
