import { createRegisterDrafts } from '#company-register/drafts/store.ts';
import { startRegister } from '#company-register/frame.ts';
import '#contacts/country-picker/install.ts';
import { installPageDrop } from '#files/page-drop.ts';
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

declare global {
  interface Window {
    createRegisterDrafts: typeof createRegisterDrafts;
  }
}

window.createRegisterDrafts = createRegisterDrafts;
installWindows();
showTitleBar();
followSignOut();
startRegister();
installPageDrop();
