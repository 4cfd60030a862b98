import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { Asked, AskedWith } from '../platform.ts';

const TEXTS = /^(text\/(?!event-stream)|application\/(?:json|wasm)|image\/svg)/;
const brotli = promisify(brotliCompress);

/** Whether a content is worth packing, and whoever asks for it can unpack it. */
export const isPackable = (asked: Asked, type: string): boolean =>
  TEXTS.test(type) && !!asked.req.header('Accept-Encoding')?.includes('br');

export async function pack(plain: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  const params = { [constants.BROTLI_PARAM_QUALITY]: 5, [constants.BROTLI_PARAM_SIZE_HINT]: plain.length };
  return new Uint8Array(await brotli(plain, { params }));
}

/** Shorter ones are not worth it. */
const PACKED_FROM = 1000;

/** Packs texts on their way out. Built files and pages come packed already, and people's files go out as they are read from disk. */
export const compressed: MiddlewareHandler<AskedWith> = async (asked, next) => {
  const records = recordsOf(asked);
  await next();
  const { res } = asked;
  const record = records.get(res);
  // To look into an answer costs more than most answers do.
  if (record !== undefined && record.length < PACKED_FROM) return;
  if (res.headers.has('Accept-Ranges') || res.headers.has('Content-Encoding')) return;
  if (!isPackable(asked, res.headers.get('Content-Type') ?? '') || (record === undefined && !res.body)) return;
  const plain = record === undefined ? new Uint8Array(await res.arrayBuffer()) : Buffer.from(record);
  const headers = new Headers(res.headers);
  headers.delete('Content-Length');
  const isShort = plain.length < PACKED_FROM;
  if (!isShort) {
    headers.set('Content-Encoding', 'br');
    headers.append('Vary', 'Accept-Encoding');
  }
  // What is replaced would be read once more.
  asked.res = undefined;
  asked.res = new Response(isShort ? plain : await pack(plain), { status: res.status, headers });
};

/** The records that a request is answered with, as they are written. */
function recordsOf(asked: Asked): Map<Response, string> {
  const records = new Map<Response, string>();
  const answer = (record: unknown, status?: ContentfulStatusCode, headers?: Record<string, string>): Response => {
    const text = JSON.stringify(record);
    const response = asked.body(text, status, { 'Content-Type': 'application/json', ...headers });
    records.set(response, text);
    return response;
  };
  asked.json = answer as typeof asked.json;
  return records;
}
