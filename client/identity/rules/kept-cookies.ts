/** Whether a browser gave back the cookie that it was given, and where the site is served by https as well. */
export interface KeptCookies {
  isKept: boolean;
  secure: string;
  /** The device must clear what it keeps first, which it does when a page is loaded. */
  isLocked: boolean;
}

/** What to do where it did not; empty when it did. */
export function cookieProblem({ isKept }: Pick<KeptCookies, 'isKept'>, { protocol }: { protocol: string }): string {
  if (isKept) return '';
  return protocol === 'https:'
    ? 'This browser refuses the cookies of this site, and without them nobody stays signed in. Allow them, then sign in again.'
    : 'This browser keeps no sign-in at an http:// address. Open this one with https://, or allow the cookies of this site.';
}
