// What is the same for many requests, such as a page: marked and packed once, and only sent to a browser that does not have it yet.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Asked } from '../platform.ts';
import { isPackable, pack } from './compress.ts';

type Content = string | Uint8Array<ArrayBuffer>;
interface Sent {
  mark: string;
  packed?: Promise<Uint8Array<ArrayBuffer>>;
}
const REMEMBERED = 200;
/** Texts that were sent lately; the longest unasked comes first and goes first. */
const lately = new Map<string, Sent>();
/** Bytes are known as long as somebody keeps them. */
const held = new WeakMap<Uint8Array, Sent>();

const markOf = (content: Content): Sent => ({ mark: `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"` });

function remembered(content: Content): Sent {
  if (typeof content !== 'string') {
    const sent = held.get(content) ?? markOf(content);
    held.set(content, sent);
    return sent;
  }
  const sent = lately.get(content) ?? markOf(content);
  lately.delete(content);
  lately.set(content, sent);
  if (lately.size > REMEMBERED) lately.delete(lately.keys().next().value!);
  return sent;
}

const files = new Map<string, Promise<Uint8Array<ArrayBuffer>>>();

/** Such as a recogniser's, which is large: it is read and packed once. */
export async function answerPackageFile(asked: Asked, path: string, type: string): Promise<Response> {
  const content = files.get(path) ?? readFile(path).then((bytes) => new Uint8Array(bytes));
  files.set(path, content);
  return answerUnlessKept(asked, await content, { 'Content-Type': type, 'Cache-Control': 'public, max-age=604800' });
}

export async function answerUnlessKept(
  asked: Asked,
  content: Content,
  headers: Record<'Content-Type' | 'Cache-Control', string> & Record<string, string>,
): Promise<Response> {
  const sent = remembered(content);
  const marked = { ...headers, ETag: sent.mark, Vary: 'Accept-Encoding' };
  if (asked.req.header('If-None-Match') === sent.mark) return asked.newResponse(null, 304, marked);
  if (!isPackable(asked, headers['Content-Type'])) return asked.newResponse(content, 200, marked);
  sent.packed ??= pack(Buffer.from(content));
  return asked.newResponse(await sent.packed, 200, { ...marked, 'Content-Encoding': 'br' });
}
