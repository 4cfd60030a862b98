import { createHash } from 'node:crypto';
import type { Asked } from './platform.ts';

/** Answers with what a browser may keep, and only says so when it has this very content already. */
export function answerUnlessKept(asked: Asked, content: string | Uint8Array<ArrayBuffer>, headers: Record<string, string>): Response {
  const mark = `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"`;
  const isKept = asked.req.header('If-None-Match') === mark;
  return asked.newResponse(isKept ? null : content, isKept ? 304 : 200, { ...headers, ETag: mark });
}
