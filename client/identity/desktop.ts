/** The desktop app on a Mac shows no passkey prompt: there a person confirms on the phone. */
export function isMacDesktopApp(): boolean {
  return !!window.zuntDesktop?.desktopShell && /mac/i.test(navigator.platform || navigator.userAgent);
}

export const hasPasskeys = (): boolean => 'PublicKeyCredential' in window && !!navigator.credentials;

export const canAskForPasskey = (): boolean => hasPasskeys() && !isMacDesktopApp();
