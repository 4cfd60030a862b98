import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** Ends a request with the server's own words. `more` joins the answer: a `code`, or what the client needs to go on. */
export function refuse(status: ContentfulStatusCode, error: string, more: Record<string, unknown> = {}): never {
  throw new HTTPException(status, { message: error, cause: more });
}
