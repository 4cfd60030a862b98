// The faces of the active mailbox's people. The windows of one browser keep them in step.

import type { MemberAvatar } from '#messenger/services.ts';
import { addToPage } from '#page/add-to-page.ts';
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { showFacesAgain } from '#page/people/avatar.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { openChannel } from '#windows/channel.ts';
import type { FacesAnswer } from './rules/answers.ts';
import type { StoredContact } from './rules/contact.ts';
import { type FaceContext, contactFaceKey as keyOf } from './rules/faces.ts';
import type { WantedFace } from './services.ts';
import { state } from './state.ts';

const MOST_AT_ONCE = 20;

/** The mailbox whose faces are there, or on their way. */
let loaded: { profile: string; faces: Promise<void> } | undefined;
const followers: (() => unknown)[] = [];
const channel = openChannel<string, unknown>('zunt-contact-faces');
channel.hear((data) => void handleContactFacesMessage(data).catch(() => {}));

addToPage({
  mailboxChanged() {
    loaded = undefined;
  },
});

/** Calls back whenever faces have changed. */
export function followFaces(follower: () => unknown): void {
  followers.push(follower);
}

export const faceContext = (): FaceContext => ({
  profile: state.profile,
  ownAddresses: state.identity?.emails ?? [],
  mailboxes: state.mailboxes,
  directory: state.messageDirectory,
});
export const contactFaceKey = (contact: Partial<StoredContact>): string => keyOf(contact, faceContext());

/** The picture that a member set for themselves; empty without one, and for anybody else. */
export function contactOwnFace(key: string): string {
  if (key === `member:${state.profile}`) return state.ownFace;
  return state.messageDirectory.find(({ id }) => key === `member:${id}`)?.face ?? '';
}

export const faceOf = (key: string): string => contactOwnFace(key) || state.contactFaces[key] || '';

function showFaces({ faces, byAddress }: FacesAnswer): void {
  if (faces) state.contactFaces = faces;
  if (byAddress) state.facesByAddress = byAddress;
  showFacesAgain();
  for (const follower of followers) follower();
  services.messenger?.renderChatContacts?.();
}

let offered: readonly MemberAvatar[] = [];
/** The drawn faces that people can choose; the messenger's directory brings them as well. */
export const memberAvatars = (): readonly MemberAvatar[] => (state.memberAvatars.length > 0 ? state.memberAvatars : offered);

/** Loads the faces once a mailbox; fails when they cannot be had. */
export function loadContactFaces(): Promise<void> {
  const { profile } = state;
  if (!profile) return Promise.resolve();
  if (loaded?.profile !== profile) {
    const mine = { profile, faces: read(profile) };
    loaded = mine;
    mine.faces.catch(() => {
      if (loaded === mine) loaded = undefined;
    });
  }
  return loaded!.faces;
}

/** A search that somebody's choice has overtaken knows the face of before. */
const order = answerOrder();

async function read(profile: string): Promise<void> {
  const isWanted = order.read();
  const answer = await api<FacesAnswer>(`/api/contact-faces?${new URLSearchParams({ profile })}`);
  if (state.profile !== profile) return;
  offered = answer.avatars ?? [];
  if (isWanted()) showFaces({ faces: {}, byAddress: {}, ...answer });
}

export async function mountContactFaces(wanted: readonly WantedFace[]): Promise<void> {
  const { profile } = state;
  await loadContactFaces().catch(() => {});
  const keys = wanted.filter(Boolean).slice(0, MOST_AT_ONCE);
  if (!profile || state.profile !== profile || keys.length === 0) return;
  const isWanted = order.read();
  try {
    const answer = await ask('POST', '/api/contact-faces/mount', { profile, keys });
    channel.tell('mounted');
    if (state.profile !== profile) return;
    if (isWanted()) showFaces(answer);
    else await read(profile);
  } catch {
    // They are looked for again when somebody opens the card.
  }
}

const ask = (method: string, path: string, body: object): Promise<FacesAnswer> => api(path, { method, body: JSON.stringify(body) });

const choices = requestIds();

/** Chooses one of the drawn faces for somebody. */
export async function chooseContactFace(profile: string, key: string, avatar: string): Promise<void> {
  const end = order.write();
  let answer: FacesAnswer | undefined;
  try {
    answer = await sendOnce(choices, [profile, key, avatar], (requestId) =>
      ask('PUT', '/api/contact-faces', { profile, key, avatar, requestId }),
    );
  } catch (failure) {
    // Without an answer nobody knows whether it was done, until it is read.
    const image = memberAvatars().find((one) => one.key === avatar)?.image;
    if (mayRetry(failure)) await read(profile).catch(() => {});
    if (state.profile !== profile || !image || state.contactFaces[key] !== image) throw failure;
    choices.taken([profile, key, avatar]);
  } finally {
    if (end(!!answer)) void read(profile).catch(() => {});
  }
  channel.tell('chosen');
  if (answer && state.profile === profile) showFaces(answer);
}

/** Contacts came with faces of their own. */
export function tellFacesChanged(): void {
  channel.tell('mounted');
  void handleContactFacesMessage('mounted').catch(() => {});
}

const asked = new Set<string>();

/** Asks for the faces of those who wrote last and have none; once a page for each. */
export async function mountLatestFaces(): Promise<void> {
  await loadContactFaces().catch(() => {});
  const sentAt = (key: string): string => state.messageLatest[key]?.sentAt ?? '';
  const time = (key: string): number => Date.parse(sentAt(key)) || 0;
  const latest = (services.messenger?.chatEntries?.() ?? [])
    .filter(({ key, faceKey, own }) => faceKey && !own && sentAt(key))
    .sort((one, other) => time(other.key) - time(one.key))
    .slice(0, MOST_AT_ONCE)
    .filter(({ faceKey }) => !state.contactFaces[faceKey!] && !asked.has(faceKey!));
  for (const { faceKey } of latest) asked.add(faceKey!);
  await mountContactFaces(latest.map(({ key, faceKey }) => ({ key: faceKey!, at: sentAt(key) })));
}

/** Another window found or chose faces, or a member has another picture. */
async function handleContactFacesMessage(news: unknown): Promise<void> {
  const { type, profile: changed } = (news ?? {}) as { type?: unknown; profile?: unknown };
  if (type !== 'member-picture') {
    loaded = undefined;
    await loadContactFaces();
    return;
  }
  const { profile } = state;
  if (!profile || (changed !== profile && !state.messageDirectory.some(({ id }) => id === changed))) return;
  const { users = [], ownFace } = await api<{ users?: { id: string; face?: string }[]; ownFace?: string }>(
    `/api/message-directory?${new URLSearchParams({ profile })}`,
  );
  const face = changed === profile ? ownFace : users.find(({ id }) => id === changed)?.face;
  if (state.profile === profile && typeof face === 'string') services.messenger?.displayMemberFace?.(changed as string, face);
}
