import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { HTTPException } from 'hono/http-exception';
import { compressed } from './base/compress.ts';
import { demoRoutes, playTroubles } from './base/demo.ts';
import { pageRoutes } from './base/pages.ts';
import type { App, AskedWith, Platform } from './base/platform.ts';
import { refuse } from './base/refusal.ts';
import { requirePerson } from './base/sessions.ts';
import { nowhere } from './places/routes.ts';
import { subsystems } from './subsystems.ts';

/** What these answer is for everybody, signed in or not. */
const FOR_EVERYBODY = new Set(['/api/client-errors', '/marketplace/api/menu', '/api/session-switch']);
const ANSWERS = /^\/(?:api|marketplace\/api|admin\/api|kyc\/api)\//;
const needsPerson = (path: string): boolean => ANSWERS.test(path) && !FOR_EVERYBODY.has(path);

const tooLarge = () => refuse(413, 'This is too large.');
/** Members send files; what anybody can send must not hold up the server. */
const fromMembers = bodyLimit({ maxSize: 40_000_000, onError: tooLarge });
const fromAnybody = bodyLimit({ maxSize: 100_000, onError: tooLarge });

export function createApp(platform: Platform): App {
  const app = new Hono<AskedWith>();
  app.use(async (asked, next) => {
    await next();
    asked.header('X-Content-Type-Options', 'nosniff');
  });
  app.use(compressed);
  app.use(async (asked, next) => {
    if (!['GET', 'HEAD', 'OPTIONS'].includes(asked.req.method) && !fromOwnOrigin(asked.req.header('Origin'), asked.req.header('Host'))) {
      refuse(403, 'This request came from another site.');
    }
    await next();
  });
  app.use((asked, next) => (needsPerson(asked.req.path) ? fromMembers : fromAnybody)(asked, next));
  app.use(async (asked, next) => {
    const read = asked.req.json.bind(asked.req);
    // Routes look into what they read; "null" is JSON too.
    asked.req.json = async <Body>() => ((await read()) ?? {}) as Body;
    await next();
  });
  if (platform.settings.exampleData) {
    demoRoutes(app);
    app.use(playTroubles);
  }
  app.use(async (asked, next) => {
    if (needsPerson(asked.req.path)) asked.set('person', requirePerson(asked, platform));
    await next();
  });

  pageRoutes(app, platform);
  for (const subsystem of subsystems) subsystem.routes(app, platform);
  app.get('/assets/*', async (asked) => (await platform.site.file(asked.req.path, asked)) ?? asked.notFound());

  const unknown = new Set<string>();
  app.notFound((asked) => {
    const request = `${asked.req.method} ${asked.req.path}`;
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
    if (failure instanceof SyntaxError) return asked.json({ error: 'This request could not be read.' }, 400);
    console.error(`${asked.req.method} ${asked.req.path}:`, failure);
    return asked.json({ error: 'Something went wrong here. Please try again.' }, 500);
  });
  return app;
}

function fromOwnOrigin(origin: string | undefined, host: string | undefined): boolean {
  return !!origin && URL.canParse(origin) && new URL(origin).host === host;
}
