import '#page/asking/client-errors.ts';
import { installPageDrop } from '#files/page-drop.ts';
import { followSignOut } from '#identity/session-news.ts';
import { startShopEditor } from '#shop-editor/start.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
startShopEditor();
// A file dropped beside the page would else open in place of the editor.
installPageDrop();
