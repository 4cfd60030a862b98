// The assistant's own page: nothing but him and what he is asked.
import { followSignOut } from '#identity/session-news.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { isOwnWindow } from '#windows/back/back-navigation.ts';
import { ipadHome } from '#windows/back/ipad-home.ts';
import { installWindows } from '#windows/install.ts';
import '#ixo/widget.ts';

installWindows();
followSignOut();
showTitleBar();
ipadHome();

document.querySelector<HTMLAnchorElement>('[data-own-close]')!.addEventListener('click', (press) => {
  if (!isOwnWindow()) return;
  press.preventDefault();
  if (window.zuntDesktop?.windowControl) window.zuntDesktop.windowControl('close');
  else window.zuntLeaveWindow?.('/marketplace');
});
