// A device holds a member's and an administrator's session side by side. A request says here that it means the administrator's.
export const SESSION_HEADER = 'X-Zunt-Session';
export const ADMIN_SESSION: Readonly<Record<string, string>> = { [SESSION_HEADER]: 'admin' };

/** The administration shows the address book of the main page in a frame of its own. */
export function isAdministrationsBook(search: string): boolean {
  const query = new URLSearchParams(search);
  return query.get('embed') === 'contacts' && query.get('as') === 'admin';
}
