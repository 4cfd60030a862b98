// Whose page this is. The markup names them; a page that was drawn for nobody hears it with the first answer that knows.
import { pagesAround } from '#windows/frames.ts';
import { isAnothers, OWNER_HEADER, withSession } from '../rules/page-owner.ts';

/** In the markup, because the assistant's script has no modules in common with the page's. */
const page = (): DOMStringMap => document.documentElement.dataset;

/** A device can hold a member's session and an administrator's at once. */
export const ownerOfPage = (kind: 'member' | 'admin'): string => new URLSearchParams(page().pageOwner).get(kind) ?? '';

/** Whether the page, or one around it, waits out of sight until its person is back; a sign-in is offered there. */
export const isCovered = (): boolean => pagesAround().some(({ document }) => 'covered' in document.documentElement.dataset);

/** For a request that can't go through `fetchAsOwner`. Its answer goes to `metSession`. */
export function ownerHeader(): Record<string, string> {
  const { pageOwner } = page();
  return pageOwner ? { [OWNER_HEADER]: pageOwner } : {};
}

export function metSession(status: number, session: string | null): void {
  if (!session) return;
  const { pageOwner = '' } = page();
  if (status !== 412 || !isAnothers(pageOwner, session)) page().pageOwner = withSession(pageOwner, session);
  // The cover says so already.
  else if (!isCovered()) void import('./another-owner.ts').then(({ offerNewStart }) => offerNewStart());
}

/** `fetch`, which also says whose page asks. An answer that was asked for `ahead` is taken instead. */
export async function fetchAsOwner(path: string, options: RequestInit = {}, ahead?: Promise<Response>): Promise<Response> {
  const headers = new Headers(options.headers);
  if ((options.method ?? 'GET') !== 'GET') for (const [name, value] of Object.entries(ownerHeader())) headers.set(name, value);
  // Without this, browsers let a question wait for the late answer to an equal one.
  const answer = await (ahead ?? fetch(path, { cache: 'no-store', ...options, headers }));
  metSession(answer.status, answer.headers.get(OWNER_HEADER));
  return answer;
}
