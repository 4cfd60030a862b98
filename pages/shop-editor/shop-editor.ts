import '#page/client-errors.ts';
import { installPageDrop } from '#files/page-drop.ts';
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { startShopEditor } from '#shop-editor/start.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
startShopEditor();
// A file dropped beside the page would else open in place of the editor.
installPageDrop();
