// What a sign-in is for: a device holds a member's and an administrator's session side by side.
import { isAdministrationsBook } from '#page/rules/session-header.ts';
import { ownPath } from './own-path.ts';

export interface Place {
  pathname: string;
  search: string;
}

/** The administration's pages, and the address book that it shows, are the administrator's, whoever else is signed in. */
export function isAdministration({ pathname, search }: Place): boolean {
  return pathname.startsWith('/admin') || isAdministrationsBook(search);
}

interface SignInWanted {
  /** Where to go afterwards, when the address of the sign-in page says so. */
  next?: string;
  /** Signs an administrator in beside the member who is there already. */
  forAdministration: boolean;
}

export function signInWanted(search: string): SignInWanted {
  const query = new URLSearchParams(search);
  const next = ownPath(query.get('next'));
  const leadsThere = !!next && isAdministration(new URL(next, 'https://here.invalid'));
  return { next, forAdministration: query.get('another') === '1' || leadsThere };
}
