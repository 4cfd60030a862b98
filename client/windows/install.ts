// The window behaviour of every page of the site. Each piece is installed once in a window: what a page or another copy of this
// script has defined before stays.
import { tellOfCuts } from '#ui/say-at-field.ts';
import { holdBlankTitle, isInstalledDesk } from './apps/installed-desk.ts';
import { mountPublicAppMenu } from './apps-menu.ts';
import { installBackNavigation } from './back/back-navigation.ts';
import { whenSignedOut } from './channel.ts';
import { installWindowClose } from './closing/close-guard.ts';
import { holdsUnkeptWords, unfinished } from './closing/unfinished.ts';
import { type DeskLook, startZuntWindows } from './desk/desk.ts';
import { installWindowFrame } from './floating/window-frame.ts';
import { keepFocus } from './keyboard/keep-focus.ts';
import { guardPresses } from './keyboard/press-guard.ts';
import { markWriting } from './keyboard/room-for-writing.ts';
import { bringTypedAhead } from './keyboard/typed-ahead.ts';
import { watchHands } from './keyboard/writing-on.ts';
import { nativeDesktop, openWindow } from './launcher.ts';
import { bindCheckoutLinks, bindServiceLinks } from './links.ts';
import { bringPicturesAgain } from './lost/lost-pictures.ts';
import { printFromPanel } from './print-alone.ts';

interface Installed {
  zuntDeskTitle?: boolean;
  zuntKeepsFocus?: boolean;
  zuntTellsOfCuts?: boolean;
  zuntBringsPictures?: boolean;
  zuntPrintsFromPanel?: boolean;
  zuntMarksWriting?: boolean;
  zuntWatchesHands?: boolean;
  zuntBringsTypedAhead?: boolean;
  zuntServiceLinksBound?: boolean;
  dezezirCheckoutLinksBound?: boolean;
}
declare global {
  interface Window extends Installed {}
}

/** `look` is for pages whose own sheet does not hold the desk's. */
export function installWindows(look?: DeskLook): void {
  // Each press and each key passes these before the page hears it. Keys that the page leaves may be typed ahead.
  guardPresses();
  once('zuntWatchesHands', watchHands);
  once('zuntBringsTypedAhead', bringTypedAhead);
  once('zuntKeepsFocus', keepFocus);

  installWindowClose();
  installWindowFrame();
  installBackNavigation();
  startZuntWindows(look);
  window.zuntInstalledDesk ??= isInstalledDesk;
  once('zuntDeskTitle', holdBlankTitle);
  once('zuntTellsOfCuts', tellOfCuts);
  once('zuntBringsPictures', () => bringPicturesAgain(window));
  once('zuntPrintsFromPanel', () => addEventListener('keydown', printFromPanel));
  once('zuntMarksWriting', markWriting);
  window.zuntNativeDesktop ??= nativeDesktop;
  window.zuntDesktopWindow ??= openWindow;
  once('zuntServiceLinksBound', bindServiceLinks);
  once('dezezirCheckoutLinksBound', bindCheckoutLinks);
  mountPublicAppMenu();
  unfinished({ endsWithTab: () => holdsUnkeptWords(window) });
  // After those who ask what would be lost.
  whenSignedOut(() => setTimeout(() => window.zuntUnkeptWords?.clear()));
}

function once(mark: keyof Installed, install: () => void): void {
  if (window[mark]) return;
  window[mark] = true;
  install();
}
