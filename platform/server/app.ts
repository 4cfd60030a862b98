import { Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { isFull } from './base/data/database.ts';
import { forGuests, letIn } from './base/people/access.ts';
import type { App, Asked, AskedWith, Platform } from './base/platform.ts';
import { refuse } from './base/refusal.ts';
import { compressed } from './base/site/compress.ts';
import { pageRoutes } from './base/site/pages.ts';
import { demoRoutes, playTroubles } from './demo.ts';
import { clearedFirst } from './identity/locked-page.ts';
import { nowhere } from './places/routes.ts';
import { subsystems } from './subsystems.ts';

export function createApp(platform: Platform): App {
  const app = new Hono<AskedWith>();
  app.router = remembering(app.router);
  app.use(async (asked, next) => {
    await next();
    asked.res.headers.set('X-Content-Type-Options', 'nosniff');
  });
  app.use(compressed);
  app.use(async (asked, next) => {
    if (!['GET', 'HEAD', 'OPTIONS'].includes(asked.req.method) && !isOwnOrigin(asked)) {
      refuse(403, 'This request came from another site.');
    }
    await next();
  });
  app.use(clearedFirst(platform));
  app.use(letIn(platform));
  if (platform.settings.exampleData) {
    demoRoutes(app);
    app.use(playTroubles(app));
  }

  pageRoutes(app, platform);
  for (const subsystem of subsystems) subsystem.routes(app, platform);
  app.get('/assets/*', forGuests, async (asked) => (await platform.site.file(asked.req.path, asked)) ?? asked.notFound());

  const unknown = new Set<string>();
  app.notFound((asked) => {
    const request = named(asked);
    if (!unknown.has(request) && unknown.size < 200) {
      unknown.add(request);
      console.warn(`No route: ${request}`);
    }
    if (asked.req.method === 'GET' && asked.req.header('Accept')?.includes('text/html')) return nowhere(asked, platform);
    return asked.json({ error: 'There is nothing at this address.' }, 404);
  });
  app.onError((failure, asked) => {
    if (failure instanceof HTTPException)
      return asked.json({ error: failure.message, ...(failure.cause as object | undefined) }, failure.status);
    if (isFull(failure)) return asked.json({ error: 'There is no room left on the server.' }, 507);
    // Nobody waits for an answer any more.
    if (!asked.req.raw.signal.aborted) console.error(`${named(asked)}:`, failure);
    return asked.json({ error: 'Something went wrong here. Please try again.' }, 500);
  });
  return app;
}

/** Pages ask at the same few addresses again and again, and to find what answers there takes longer than some answers. */
function remembering(router: App['router']): App['router'] {
  const known = new Map<string, ReturnType<typeof router.match>>();
  return {
    name: router.name,
    add: (...route) => router.add(...route),
    match(method, path) {
      const name = `${method} ${path}`;
      const found = known.get(name) ?? router.match(method, path);
      if (known.size >= MOST_REMEMBERED) known.clear();
      if (path.length < 100) known.set(name, found);
      return found;
    },
  };
}
const MOST_REMEMBERED = 1000;

/** For the log, on one line whatever the path holds. */
const named = ({ req }: Asked): string => `${req.method} ${new URL(req.url).pathname}`;

/** The address that was asked for; a request over HTTP/2 names it in no `Host` header. */
function isOwnOrigin({ req }: Asked): boolean {
  const origin = req.header('Origin') ?? '';
  return URL.canParse(origin) && new URL(origin).host === new URL(req.url).host;
}
