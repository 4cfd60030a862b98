// The card terminal for whoever was invited to try it, without an account. Each browser has books of its own, for as long as the server runs.
import { randomUUID } from 'node:crypto';
import { getCookie } from 'hono/cookie';
import { applyPos, emptyPos, type PosLedger, posView } from '#bank/rules/pos-engine.ts';
import type { GatewayStatus } from '#bank/rules/pos-tower.ts';
import { forGuests } from '../../base/people/access.ts';
import { cookieName, keepCookie } from '../../base/people/sessions.ts';
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { page } from '../../base/site/pages.ts';
import { rateOf } from '../rates.ts';
import { orRefuse } from './refusals.ts';

const MOST_VISITORS = 500;
const MOST_MESSAGES = 200;
const DAY = 24 * 3600;
const ACCOUNT_WANTED = 'Sign in to your own ZUNT account for this service. The demo uses example money only.';

export function sharedDemoRoutes(app: App, platform: Platform): void {
  /** By visitor and currency; who has not been here for the longest time goes first. */
  const books = new Map<string, Map<string, PosLedger>>();
  const name = cookieName(platform, 'pos-demo');
  const visitor = (asked: Asked): string => getCookie(asked, name) ?? '';

  function ledgerOf(asked: Asked, currency: string): PosLedger {
    return books.get(visitor(asked))?.get(currency) ?? emptyPos(currency);
  }
  function keep(asked: Asked, ledger: PosLedger): void {
    const own = books.get(visitor(asked)) ?? new Map<string, PosLedger>();
    books.delete(visitor(asked));
    books.set(visitor(asked), own.set(ledger.currency, ledger));
    if (books.size > MOST_VISITORS) books.delete(books.keys().next().value!);
  }

  app.get('/pos-demo', forGuests, (asked) => {
    if (!visitor(asked)) keepCookie(asked, name, randomUUID(), DAY);
    return page(asked, platform, 'pos-demo', { isForAll: true });
  });
  app.get('/pos-demo/rates', forGuests, (asked) => {
    const { from = '', to = '' } = asked.req.query();
    return asked.json(rateOf(from, to));
  });
  const api = '/pos-demo/api';
  app.get(api, forGuests, (asked) => asked.json(orRefuse(() => posView(ledgerOf(asked, asked.req.query('currency') ?? 'EUR')))));
  app.post(api, forGuests, async (asked) => {
    const message = (await asked.req.json().catch(() => undefined)) as { currency?: unknown } | undefined;
    if (!visitor(asked)) refuse(409, 'Load the page again to begin the demonstration.');
    return asked.json(
      orRefuse(() => {
        const ledger = ledgerOf(asked, typeof message?.currency === 'string' ? message.currency : 'EUR');
        if (Object.keys(ledger.requests).length >= MOST_MESSAGES) refuse(409, 'This demonstration is full. Choose another currency.');
        const made = applyPos(ledger, message);
        keep(asked, ledger);
        return made;
      }),
    );
  });
  app.get(`${api}/gateway`, forGuests, (asked) =>
    asked.json({ open: false, productionReady: false, externalRoutes: 'denied' } satisfies GatewayStatus),
  );
  app.get(`${api}/register`, forGuests, (asked) => asked.json({ entries: [] }));
  app.post(`${api}/register`, forGuests, () => refuse(403, ACCOUNT_WANTED));
}
