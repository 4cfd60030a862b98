/** A phone or tablet, where every window of the browser is a tab. */
export function windowsAreTabs(): boolean {
  const tabletAsDesktop = navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1;
  return /iPad|iPhone|iPod|Android/i.test(navigator.userAgent) || tabletAsDesktop;
}

/** Can features and pages open as windows over this page? */
export function deskWindows(): boolean {
  return !!window.zuntDesktopWindow && !smallScreen();
}

/** A phone, whichever way it is held. */
export const smallScreen = (): boolean => Math.min(screen.width, screen.height) < 600;
