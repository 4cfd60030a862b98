// A file goes from one window into a new message in another: the composer's window gets a key in its address and asks for the file.

import type { MessageFilling } from '#composer/services.ts';
import { canTalk, openChannel } from '#windows/channel.ts';
import { toast } from '../drawing/toast.ts';
import { services } from '../services.ts';

/** As it travels between windows, whichever release of the site they run. */
interface HandedFile {
  file: File;
  subject: string;
  text: string;
}

const CHANNEL = 'zunt-attach';
const KEY = /^[0-9a-z]{12}$/;
const AWAITED = 60_000;
const OFFERED = 180_000;
const LONGEST_SUBJECT = 250;

/** What a window handed over, as the composer takes it. Only PDFs travel this way. */
export function handedMessage({ file, subject, text }: Record<string, unknown>): MessageFilling | undefined {
  if (!(file instanceof Blob)) return undefined;
  const name = (file as File).name || 'document.pdf';
  return {
    subject: String(subject ?? '').slice(0, LONGEST_SUBJECT),
    text: String(text ?? ''),
    files: [new File([file], name, { type: 'application/pdf' })],
  };
}

/** Waits for the file that another window keeps under this key, and fills the composer with it. */
export function takeAttachment(key: string): void {
  if (!KEY.test(key)) return;
  const channel = openChannel<object, Record<string, unknown>>(CHANNEL);
  const waiting = setTimeout(() => channel.close(), AWAITED);
  channel.hear((data) => {
    const message = data?.type === 'file' && data.key === key && handedMessage(data);
    if (!message) return;
    clearTimeout(waiting);
    channel.close();
    services.composer?.fillCompose(message).catch((failure: Error) => toast(failure.message, 'error'));
  });
  channel.tell({ type: 'want', key });
}

/** Opens a new message in a window of its own and hands it this file; false when no window opened. */
export function handToNewMessage({ file, subject, text }: HandedFile): boolean {
  if (!canTalk || !window.zuntDesktopWindow) return false;
  const key = [...crypto.getRandomValues(new Uint8Array(12))].map((byte) => (byte % 36).toString(36)).join('');
  // Open before the window is, so that its question is heard.
  const channel = openChannel<object, { type?: unknown; key?: unknown }>(CHANNEL);
  channel.hear((data) => {
    if (data?.type !== 'want' || data.key !== key) return;
    channel.tell({ type: 'file', key, file, subject, text });
    channel.close();
  });
  const look = { name: `compose-${key}`, title: 'New message', width: 920, height: 860 };
  const opened = !!window.zuntDesktopWindow(`/?embed=compose&attach=${key}`, look);
  if (opened) setTimeout(() => channel.close(), OFFERED);
  else channel.close();
  return opened;
}
