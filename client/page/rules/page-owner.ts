// Several people use one device, and one of them may sign in beside a page that another has open. So each page knows for whom it was
// drawn or started, says it with everything that it sends, and the server refuses what comes from somebody else's page.
// A device holds a member's and an administrator's session, and a page can work with both: `member=…&admin=…`.

/** On a request: whose page it comes from. On an answer: whose session it found. */
export const OWNER_HEADER = 'X-Zunt-Page-Owner';

export type Owners = Partial<Record<'member' | 'admin', string>>;

export const writtenOwners = (owners: Owners): string => String(new URLSearchParams(owners));

/** Whether a page of `owners` is somebody else's than the session that it met. A page that was drawn for nobody is nobody else's. */
export function isAnothers(owners: string, session: string): boolean {
  const known = new URLSearchParams(owners);
  return [...new URLSearchParams(session)].some(([kind, person]) => known.has(kind) && known.get(kind) !== person);
}

/** The owners of a page once an answer has told it who is signed in. The first one counts. */
export const withSession = (owners: string, session: string): string =>
  String(new URLSearchParams({ ...Object.fromEntries(new URLSearchParams(session)), ...Object.fromEntries(new URLSearchParams(owners)) }));
