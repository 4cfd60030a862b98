// With example data the next requests of a path can be refused, delayed, taken twice, or carried out and left without an answer, so
// that people and tests can see what the client makes of it.
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { forGuests } from './base/people/access.ts';
import type { App, Asked, AskedWith } from './base/platform.ts';
import { refuse } from './base/refusal.ts';
import { anything, flag, number, optional, readFields, text } from './base/requests/fields.ts';

interface Trouble {
  /** `/api/mail/*` stands for every path that begins so. */
  path: string;
  method?: string;
  count: number;
  status?: number;
  body?: unknown;
  delay?: number;
  drop?: boolean;
  twice?: boolean;
}

const troubles: Trouble[] = [];
const concerns = ({ path, method }: Trouble, { req }: Asked): boolean =>
  (path.endsWith('*') ? req.path.startsWith(path.slice(0, -1)) : path === req.path) && (!method || method === req.method);

export const playTroubles =
  (app: App): MiddlewareHandler<AskedWith> =>
  async (asked, next) => {
    const trouble = troubles.find((one) => concerns(one, asked));
    if (!trouble) return next();
    trouble.count -= 1;
    if (trouble.count <= 0) troubles.splice(troubles.indexOf(trouble), 1);
    if (trouble.delay) await new Promise((resolve) => setTimeout(resolve, trouble.delay));
    if (trouble.twice) await app.fetch(asked.req.raw.clone(), asked.env);
    if (trouble.drop) {
      await next();
      // Replaces what the route answered.
      asked.res = breakOff(asked);
      return;
    }
    if (trouble.status || trouble.body !== undefined) {
      return asked.json(trouble.body ?? {}, (trouble.status ?? 200) as ContentfulStatusCode);
    }
    return next();
  };

/**
 * Browsers repeat a request by themselves when a line that they used before closes without a word. What is no answer at all they take
 * for what it is.
 */
function breakOff(asked: Asked): Response {
  asked.env.incoming.socket.end('?');
  return RESPONSE_ALREADY_SENT;
}

export function demoRoutes(app: App): void {
  app.post('/demo/next', forGuests, async (asked) => {
    const { count = 1, ...trouble } = await readFields(asked, {
      path: text,
      method: optional(text),
      count: optional(number),
      status: optional(number),
      body: anything,
      delay: optional(number),
      drop: flag,
      twice: flag,
    });
    if (!trouble.path.startsWith('/')) refuse(400, 'Say which path.');
    troubles.push({ ...trouble, count });
    return asked.json({ waiting: troubles.length });
  });
}
