// What the folder window asks the server. Each names its mailbox.
import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { retry } from '#page/retry.ts';
import { newId } from '#page/rules/new-id.ts';
import { tellFoldersChanged } from '../changes.ts';
import { type CloudEntry, type CloudFound, type CloudListing, wholeListing } from '../rules/cloud-entry.ts';

export const cloudBase = (profile: string): string => `/api/mailboxes/${encodeURIComponent(profile)}/cloud`;

/** A lost answer is asked for again: the server carries a repeated request out once. */
const WAITS = [400, 1500];
async function change<Answer>(profile: string, address: string, options: RequestInit): Promise<Answer | undefined> {
  let asked = 0;
  const ask = async (): Promise<Answer | undefined> => {
    asked += 1;
    try {
      return await api<Answer>(cloudBase(profile) + address, options);
    } catch (failure) {
      // What is no longer there went with the answer that was lost.
      if (asked > 1 && options.method === 'DELETE' && (failure as { status?: number }).status === 404) return undefined;
      throw failure;
    }
  };
  const answer = await busy(() => retry(ask, { waits: WAITS }));
  tellFoldersChanged(profile);
  return answer;
}
const send = <Answer = unknown>(profile: string, action: string, body: object): Promise<Answer | undefined> =>
  change<Answer>(profile, `/${action}`, { method: 'POST', body: JSON.stringify({ ...body, requestId: newId() }) });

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

export const makeFolder = (profile: string, path: string): Promise<{ path: string } | undefined> => send(profile, 'folders', { path });
export const sendMove = (profile: string, from: string, to: string): Promise<unknown> => send(profile, 'moves', { from, to });
export const sendCopy = (profile: string, from: string): Promise<unknown> => send(profile, 'copies', { from });
export const sendTags = (profile: string, { path, tags: seen = [] }: CloudEntry, tags: readonly string[]): Promise<unknown> =>
  send(profile, 'tags', { path, tags, seen });
/** Tells which one was seen: another may lie there by now. */
export const sendDelete = (profile: string, { path, createdAt = '' }: CloudEntry): Promise<unknown> =>
  change(profile, `?${new URLSearchParams({ path, created: createdAt })}`, { method: 'DELETE' });

export const fileAddress = (profile: string, path: string): string => `${cloudBase(profile)}/files?path=${encodeURIComponent(path)}`;
export const pictureAddress = (profile: string, path: string, width: number): string =>
  `${cloudBase(profile)}/pictures?path=${encodeURIComponent(path)}&w=${width}${width === 160 ? '&browse=1' : ''}`;
