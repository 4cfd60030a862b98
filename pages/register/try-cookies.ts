// Where a browser keeps no sign-in, the right password would lead back here for ever, without a word.
import { post } from '#identity/request.ts';
import { cookieProblem, type KeptCookies } from '#identity/rules/kept-cookies.ts';

/** Fails with what to do. `offer` is told where the site can be opened instead, or nowhere. */
export async function tryCookies(offer: (address: string) => void): Promise<void> {
  const look = (): Promise<KeptCookies> => post('/auth/cookies', {});
  const first = await look();
  if (first.isLocked) location.reload();
  // The first answer may have brought it.
  const last = first.isKept ? first : await look();
  offer(last.isKept ? '' : last.secure);
  const problem = cookieProblem(last, location);
  if (problem) throw new Error(problem);
}
