// Signing in and out, with a password or from a device that is known.

import { getCookie } from 'hono/cookie';
import type { KeptCookies } from '#identity/rules/kept-cookies.ts';
import { ownPath } from '#identity/rules/own-path.ts';
import { signInWanted } from '#identity/rules/sign-in-wanted.ts';
import { row, run } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { cookieName, keepCookie, type Person, type SessionKind, sessionKind, signedIn } from '../base/people/sessions.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { ownFace } from '../contacts/faces.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { deviceSecretTables, deviceTables, isDeviceLocked, lockedDeviceTables, noteCleared, personOfDevice, signOut } from './devices.ts';
import { countGuess, guessedPersonTables, guessTables } from './guesses.ts';
import { hashPassword, isPassword } from './passwords.ts';
import { goesOn, goOn, signInDeviceTables, signInTables } from './sign-ins.ts';

/** The people that a first visitor can be. Other places rely on their ids. */
export const EXAMPLE_PEOPLE = [
  { id: 'member', name: 'Anna Berg', email: 'member@zunt.example', role: 'Member with two mailboxes' },
  { id: 'second', name: 'Jonas Weber', email: 'second@zunt.example', role: 'Member' },
  { id: 'third', name: 'Marta Keller', email: 'third@zunt.example', role: 'Member' },
  { id: 'admin', name: 'Pavel Novák', email: 'admin@zunt.example', role: 'Administrator' },
  { id: 'seller', name: 'Elena Rossi', email: 'seller@zunt.example', role: 'Sells products, administers her atelier' },
  { id: 'new', name: 'Aiko Tanaka', email: 'new@zunt.example', role: 'New, no mailbox yet' },
];

const PASSWORD_DAYS = 90;
const TRIED_SECONDS = 60;

export const identity: Subsystem = {
  name: 'identity',
  tables: [deviceTables + guessTables + signInTables, lockedDeviceTables, deviceSecretTables, signInDeviceTables + guessedPersonTables],
  routes(app, platform) {
    const { database, settings } = platform;

    /** By what is kept of a password. The example members begin with one that is kept the same. */
    const known = new Map<string, Promise<boolean>>();
    async function hasExamplePassword(kept: string): Promise<boolean> {
      const is = known.get(kept) ?? isPassword(settings.demoPassword, kept);
      known.set(kept, is);
      return is;
    }

    /** Who need not sign in again. An administrator's session leads nowhere while they administer nothing. */
    function whoGoesOn(asked: Asked, kind: SessionKind): Person | undefined {
      const person = signedIn(asked, platform, kind);
      return kind === 'member' || person?.isAdmin ? person : undefined;
    }

    app.use('/auth/*', async (asked, next) => {
      await next();
      asked.header('Cache-Control', 'no-store');
    });

    app.get('/register', forGuests, async (asked) => {
      const { searchParams } = new URL(asked.req.url);
      const wanted = searchParams.get('next');
      // Whoever sends a link to the sign-in page can write any address into it; only a path of this site goes on.
      if (wanted !== null && !ownPath(wanted)) {
        searchParams.delete('next');
        return asked.redirect(`/register?${searchParams}`);
      }
      const kind = signInWanted(`?${searchParams}`).forAdministration ? 'admin' : 'member';
      asked.header('Vary', 'Cookie');
      const person = whoGoesOn(asked, kind);
      const answer = await page(asked, platform, 'register', { words: { name: person?.name ?? '', face: ownFace(platform, person) } });
      // Whoever comes back to it sees who is signed in by now.
      answer.headers.set('Cache-Control', 'no-store');
      return answer;
    });

    // A browser can refuse the session's cookie: all of them, or over http one of a name that it has from https.
    app.post('/auth/cookies', forGuests, (asked) => {
      const name = cookieName(platform, sessionKind(asked));
      const isKept = !!getCookie(asked, name);
      if (!isKept) keepCookie(asked, name, 'tried', TRIED_SECONDS);
      const here = new URL(openedAt(asked));
      const secure = settings.httpsPort && here.protocol === 'http:' ? `https://${here.hostname}:${settings.httpsPort}` : '';
      return asked.json({ isKept, secure, isLocked: isDeviceLocked(asked, platform) } satisfies KeptCookies);
    });

    app.post('/auth/sign-in', forGuests, async (asked) => {
      const { password, ...typed } = await readFields(asked, { email: text, password: text });
      const email = typed.email.trim();
      // The address of their own mailbox is what people know by heart.
      const found = row<{ id: string; password: string }>(
        database,
        "select id, password from people where password_state <> 'blocked' and id = ?",
        memberBehind(database, email)?.id ?? '',
      );
      const right = countGuess(asked, platform, 'password', email.toLowerCase(), found?.id);
      if (!(await isPassword(password, found?.password)) || !found) {
        refuse(401, 'The email address or the password is not right.');
      }
      right();
      return asked.json(goOn(asked, platform, { person: found.id, kind: sessionKind(asked), typed: true }));
    });

    app.post('/auth/recognised', forGuests, (asked) => {
      const kind = sessionKind(asked);
      const found = personOfDevice(asked, platform, kind);
      if (!found?.passwordAt) refuse(401, 'Please sign in.');
      if (found.passwordAt < Date.now() - PASSWORD_DAYS * 24 * 3600_000) {
        refuse(401, `Please type your password again. We ask for it every ${PASSWORD_DAYS} days.`, { passwordDue: true });
      }
      const isIn = whoGoesOn(asked, kind)?.id === found.person;
      return asked.json(isIn ? goesOn(platform, kind, found.person) : goOn(asked, platform, { person: found.person, kind, typed: false }));
    });

    app.post('/auth/sign-out', forGuests, (asked) => {
      signOut(asked, platform, sessionKind(asked));
      return asked.json({});
    });

    app.post('/auth/locked-out', forGuests, (asked) => asked.json({ cleared: isDeviceLocked(asked, platform) }));
    app.post('/auth/device-cleared', forGuests, (asked) => {
      noteCleared(asked, platform);
      return asked.json({});
    });

    // No mail leaves this system, so it promises none; and it says the same whether the address is known or not.
    app.post('/auth/password/forgot', forGuests, (asked) =>
      asked.json({ message: "Please ask the platform's administrator for a new password. You choose your own when you next sign in." }),
    );

    app.get('/auth/examples', forGuests, async (asked) => {
      if (!settings.exampleData) return asked.json({ people: [] });
      const people: object[] = [];
      for (const person of EXAMPLE_PEOPLE) {
        const sql = "select name, password from people where id = ? and password_state = 'own'";
        const { name, password } = row<{ name: string; password: string }>(database, sql, person.id) ?? {};
        if (password && (await hasExamplePassword(password))) people.push({ ...person, name, face: ownFace(platform, person) });
      }
      return asked.json({ people, password: settings.demoPassword });
    });
  },
  seed({ database, settings }) {
    const password = hashPassword(settings.demoPassword);
    for (const { id, name, email } of EXAMPLE_PEOPLE) {
      run(
        database,
        'insert into people (id, name, email, password, is_admin) values (?, ?, ?, ?, ?)',
        id,
        name,
        email,
        password,
        id === 'admin' ? 1 : 0,
      );
    }
  },
};
