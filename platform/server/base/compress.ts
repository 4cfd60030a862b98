import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';
import type { Asked, AskedWith } from './platform.ts';

const TEXTS = /^(text\/(?!event-stream)|application\/json|image\/svg)/;
const brotli = promisify(brotliCompress);

/** Whether a content is worth packing, and whoever asks for it can unpack it. */
export const isPackable = (asked: Asked, type: string): boolean =>
  TEXTS.test(type) && !!asked.req.header('Accept-Encoding')?.includes('br');

export async function pack(plain: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  const params = { [constants.BROTLI_PARAM_QUALITY]: 5, [constants.BROTLI_PARAM_SIZE_HINT]: plain.length };
  return new Uint8Array(await brotli(plain, { params }));
}

/** Packs texts on their way out. Built files and pages come packed already, and people's files go out as they are read from disk. */
export const compressed: MiddlewareHandler<AskedWith> = async (asked, next) => {
  await next();
  const { res } = asked;
  if (!res.body || res.headers.has('Accept-Ranges') || res.headers.has('Content-Encoding')) return;
  if (!isPackable(asked, res.headers.get('Content-Type') ?? '')) return;
  const plain = new Uint8Array(await res.arrayBuffer());
  const headers = new Headers(res.headers);
  headers.delete('Content-Length');
  if (plain.length < 1000) {
    asked.res = new Response(plain, { status: res.status, headers });
    return;
  }
  headers.set('Content-Encoding', 'br');
  headers.append('Vary', 'Accept-Encoding');
  asked.res = new Response(await pack(plain), { status: res.status, headers });
};
