import { isHandheld, isSmallScreen } from '#windows/rules/device.ts';

/** Is every window of the browser a tab here? */
export const windowsAreTabs = (): boolean => isHandheld(navigator.userAgent, navigator.platform, navigator.maxTouchPoints);

/** The desktop app on a Mac, which shows no passkey prompt. */
export const isMacDesktopApp = (): boolean => !!window.zuntDesktop?.desktopShell && /mac/i.test(navigator.platform || navigator.userAgent);

/** Can features and pages open as windows over this page? */
export const deskWindows = (): boolean => !!window.zuntDesktopWindow && !isSmallScreen(screen);
