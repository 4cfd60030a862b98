// A page's last save can be refused or lost, and nobody is there any more to send it again. So the words lie on this device until the server
// has them, and the next page hands them over: they are in Drafts then, unless the message was sent or deleted meanwhile.
import { api } from '#page/asking/api.ts';
import { recall, remember, rememberedKeys } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { toast } from '#page/drawing/toast.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import type { ComposeMessage } from '../message.ts';
import type { DraftAnswer, DraftRequest } from '../rules/records.ts';

export const DRAFT = '/api/mail/draft';

/** The composer's window opens only then. */
const ANSWERED_MS = 60_000;

/** Nobody else who signs in on this device hands them over. */
const ofPerson = (): string => ownKey('zunt-mail-unsaved:');

/** Those that this page left, by their message, with the edits that they hold. */
const left = new WeakMap<ComposeMessage, { key: string; edits: number }>();

/** `words` is the save that asks for them. */
export function leaveCopy(message: ComposeMessage, edits: number, words: string): void {
  const key = ofPerson() + message.id;
  remember(key, words);
  left.set(message, { key, edits });
}

/** The server has the message up to this edit. */
export function forgetCopy(message: ComposeMessage, edits = message.edits): void {
  const copy = left.get(message);
  if (!copy || copy.edits > edits) return;
  remember(copy.key, undefined);
  left.delete(message);
}

/** Hands over what earlier pages left, as soon as the server takes it. */
export const handOverCopies = (): Promise<unknown> => Promise.all(rememberedKeys(ofPerson()).map(handOver));

async function handOver(key: string): Promise<void> {
  const words = recall(key) ?? '{}';
  const { profile, subject, unsent } = JSON.parse(words) as Partial<DraftRequest>;
  if (!state.mailboxes.some(({ id }) => id === profile)) return;
  const send = () => api<DraftAnswer>(DRAFT, { method: 'POST', body: words, signal: AbortSignal.timeout(ANSWERED_MS) });
  const answer = await retry(send, { waits: waitsWithoutEnd() }).catch(() => {});
  if (!answer) return;
  if (recall(key) === words) remember(key, undefined);
  // The composer's own window shows it.
  if (!answer.draft || APP_EMBED === 'compose') return;
  const name = `“${subject || 'Your message'}”`;
  toast(unsent ? `${name} was not sent yet. It is in Drafts.` : `${name} is in Drafts, with the last words that you wrote.`);
  if (state.folder === 'drafts') void services.mail?.loadMessages();
}
