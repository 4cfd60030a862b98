// What the folder window asks the server. Each names its mailbox.
import { api } from '#page/asking/api.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { tellFoldersChanged } from '../changes.ts';
import { type CloudEntry, type CloudFound, type CloudListing, wholeListing } from '../rules/cloud-entry.ts';

export const cloudBase = (profile: string): string => `/api/mailboxes/${encodeURIComponent(profile)}/cloud`;

let ids = requestIds();

async function send<Answer>(profile: string, action: string, body: object): Promise<Answer> {
  const answer = await sendOnce(ids, [profile, action, body], (requestId) =>
    api<Answer>(`${cloudBase(profile)}/${action}`, { method: 'POST', body: JSON.stringify({ ...body, requestId }), goesAgain: true }),
  );
  // The folder shows by now what became of the others: who wishes one of them again means another.
  ids = requestIds();
  tellFoldersChanged(profile);
  return answer;
}

/** The folders that were shown last: of one with thousands of files only what changed is sent again. */
const lately = new Map<string, CloudListing>();
const MOST_LATELY = 12;

export async function listFolder(profile: string, path: string): Promise<CloudListing> {
  const address = `${cloudBase(profile)}?path=${encodeURIComponent(path)}`;
  const before = lately.get(address);
  const answer = await api<CloudListing>(before?.state ? `${address}&known=${before.state}` : address);
  const listing = wholeListing(answer, before);
  lately.delete(address);
  if (listing.path === path) lately.set(address, listing);
  if (lately.size > MOST_LATELY) lately.delete(lately.keys().next().value!);
  return listing;
}
/** What holds these words; without any, what was changed last. */
export const findItems = (profile: string, words: string): Promise<CloudFound> =>
  api(`${cloudBase(profile)}/find?${words ? `q=${encodeURIComponent(words)}` : 'recent=1'}`);

export const makeFolder = (profile: string, path: string): Promise<{ path: string }> => send(profile, 'folders', { path });
export const sendMove = (profile: string, from: string, to: string): Promise<unknown> => send(profile, 'moves', { from, to });
export const sendCopy = (profile: string, from: string): Promise<unknown> => send(profile, 'copies', { from });
export const sendTags = (profile: string, { path, tags: seen = [] }: CloudEntry, tags: readonly string[]): Promise<unknown> =>
  send(profile, 'tags', { path, tags, seen });

/** Tells which one was seen: another may lie there by now. */
export async function sendDelete(profile: string, { path, createdAt = '' }: CloudEntry): Promise<void> {
  let asked = 0;
  await sendUntilHeard(async () => {
    asked += 1;
    try {
      await api(`${cloudBase(profile)}?${new URLSearchParams({ path, created: createdAt })}`, { method: 'DELETE', signal: soonHeard() });
    } catch (failure) {
      // What is no longer there went with the answer that was lost.
      if (asked === 1 || (failure as { status?: number }).status !== 404) throw failure;
    }
  });
  // What was saved from a chat was filed as well, and goes with it.
  services.files?.documentFiled(profile);
}

export const fileAddress = (profile: string, path: string): string => `${cloudBase(profile)}/files?path=${encodeURIComponent(path)}`;
export const pictureAddress = (profile: string, path: string, width: number): string =>
  `${cloudBase(profile)}/pictures?path=${encodeURIComponent(path)}&w=${width}${width === 160 ? '&browse=1' : ''}`;
