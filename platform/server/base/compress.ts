import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';
import type { AskedWith } from './platform.ts';

const pack = promisify(brotliCompress);

/** Packs texts on their way out. Built files come packed already. */
export const compressed: MiddlewareHandler<AskedWith> = async (asked, next) => {
  await next();
  const { res } = asked;
  if (!res.body || res.status === 206 || res.headers.has('Content-Encoding') || !asked.req.header('Accept-Encoding')?.includes('br'))
    return;
  if (!/^(text\/(?!event-stream)|application\/json|image\/svg)/.test(res.headers.get('Content-Type') ?? '')) return;
  const plain = new Uint8Array(await res.arrayBuffer());
  const headers = new Headers(res.headers);
  headers.delete('Content-Length');
  if (plain.length < 1000) {
    asked.res = new Response(plain, { status: res.status, headers });
    return;
  }
  headers.set('Content-Encoding', 'br');
  headers.append('Vary', 'Accept-Encoding');
  const packed = await pack(plain, { params: { [constants.BROTLI_PARAM_QUALITY]: 5, [constants.BROTLI_PARAM_SIZE_HINT]: plain.length } });
  asked.res = new Response(new Uint8Array(packed), { status: res.status, headers });
};
