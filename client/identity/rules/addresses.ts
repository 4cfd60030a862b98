/** Where a sign-in leads: a member's landing page is their own office. */
export function home(redirect: string): string {
  return redirect === '/?app=1' ? '/office' : redirect;
}

/** The page to return to after a sign-in, taken only when it is a path of the own site; empty otherwise. */
export function ownPath(next: string | null, origin: string): string {
  if (!next?.startsWith('/') || !URL.canParse(next, origin)) return '';
  const address = new URL(next, origin);
  // A second slash, a backslash or a hidden tab would lead to another host.
  return address.origin === new URL(origin).origin ? address.pathname + address.search + address.hash : '';
}
