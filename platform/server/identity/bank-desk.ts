// The private bank desk as an example: a small site of its own beside this one, which lets in whoever comes from an approved
// workstation.

import { createHash } from 'node:crypto';
import { getCookie } from 'hono/cookie';
import { row } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { cookieName, keepCookie, newToken, personById } from '../base/people/sessions.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readForm, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { bankOrigin, inviteWorkstation, takeBankEntry } from './workstations.ts';

const START_SECONDS = 15 * 60;
const challengeOf = (verifier: string): string => createHash('sha256').update(verifier).digest('base64url');

/** The site that the desk stands beside. */
const siteOrigin = (asked: Asked): string => openedAt(asked).replace('//bank.', '//');

export const bankDesk: Subsystem = {
  name: 'bank-desk',
  tables: [],
  routes(app, platform) {
    if (!platform.settings.exampleData || platform.settings.bankDesk) return;
    const draw = (asked: Asked, view: string, words: Record<string, string> = {}) =>
      page(asked, platform, 'bank-desk', { words: { view, ...words } });

    // The desk answers at its own address alone.
    app.use('/access/*', async (asked, next) => {
      const { hostname, pathname } = new URL(asked.req.url);
      return hostname.startsWith('bank.') ? next() : asked.redirect(bankOrigin(asked, platform) + pathname);
    });

    app.get('/access/desk', forGuests, (asked) => draw(asked, 'closed'));

    app.get('/access/start', forGuests, (asked) => {
      const [state, verifier] = [newToken(), newToken()];
      keepCookie(asked, cookieName(platform, 'desk'), `${state}.${verifier}`, START_SECONDS);
      const query = new URLSearchParams({ state, code_challenge: challengeOf(verifier) });
      return asked.redirect(`${siteOrigin(asked)}/bank/workstations/connect?${query}`);
    });

    app.get('/access/complete', forGuests, (asked) => {
      const [state, verifier = ''] = (getCookie(asked, cookieName(platform, 'desk')) ?? '').split('.');
      const { code = '', state: brought } = asked.req.query();
      const entry = state && state === brought ? takeBankEntry(platform, code, challengeOf(verifier)) : undefined;
      if (!entry) return draw(asked, 'ended');
      return draw(asked, 'open', { name: personById(platform.database, entry.person)?.name ?? '', label: entry.label });
    });

    app.post('/access/invitations', forGuests, async (asked) => {
      const short = textUpTo(80);
      const { recipient: address, label, deviceName } = await readForm(asked, { recipient: short, label: short, deviceName: short });
      const recipient =
        row<{ id: string }>(platform.database, 'select id from people where email = ? and is_admin = 1', address.trim()) ??
        refuse(400, 'This is no administrator’s address.');
      const token = inviteWorkstation(platform, {
        label: label.trim() || 'Workstation',
        deviceName: deviceName.trim() || 'Computer',
        recipient: recipient.id,
      });
      return draw(asked, 'invited', { invitation: `${siteOrigin(asked)}/bank/workstations/invite/${token}` });
    });
  },
};
