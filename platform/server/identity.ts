// Signing in and out.
import { row, run } from './database.ts';
import { hashPassword, isPassword } from './passwords.ts';
import type { Subsystem } from './platform.ts';
import { refuse } from './refusal.ts';
import { beginSession, endSession, sessionKind } from './sessions.ts';

/** The people that a first visitor can be. Other places rely on their ids. */
export const EXAMPLE_PEOPLE = [
  { id: 'member', name: 'Anna Berg', email: 'member@zunt.example', role: 'Member with two mailboxes' },
  { id: 'second', name: 'Jonas Weber', email: 'second@zunt.example', role: 'Member' },
  { id: 'third', name: 'Marta Keller', email: 'third@zunt.example', role: 'Member' },
  { id: 'admin', name: 'Pavel Novák', email: 'admin@zunt.example', role: 'Administrator' },
  { id: 'seller', name: 'Elena Rossi', email: 'seller@zunt.example', role: 'Sells products' },
  { id: 'new', name: 'Aiko Tanaka', email: 'new@zunt.example', role: 'New, no mailbox yet' },
];

export const identity: Subsystem = {
  name: 'identity',
  tables: [],
  routes(app, platform) {
    const { database, settings } = platform;

    app.post('/auth/sign-in', async (asked) => {
      const { email, password } = await asked.req.json<{ email?: string; password?: string }>();
      const found = row<{ id: string; name: string; password: string; is_admin: number }>(
        database,
        'select * from people where email = ?',
        String(email ?? '').trim(),
      );
      if (!found || !isPassword(String(password ?? ''), found.password)) refuse(401, 'The email address or the password is not right.');
      if (sessionKind(asked) === 'admin' && !found.is_admin) refuse(403, 'This is for administrators.');
      beginSession(asked, platform, found.id, sessionKind(asked));
      if (found.is_admin && sessionKind(asked) === 'member') beginSession(asked, platform, found.id, 'admin');
      return asked.json({ redirect: '/?app=1', name: found.name });
    });

    app.post('/auth/sign-out', (asked) => {
      endSession(asked, platform, sessionKind(asked));
      return asked.json({});
    });

    app.get('/auth/examples', (asked) =>
      asked.json(settings.exampleData ? { people: EXAMPLE_PEOPLE, password: settings.demoPassword } : { people: [] }),
    );
  },
  seed({ database, settings }) {
    const password = hashPassword(settings.demoPassword);
    for (const { id, name, email } of EXAMPLE_PEOPLE)
      run(database, 'insert into people values (?, ?, ?, ?, ?)', id, name, email, password, id === 'admin' ? 1 : 0);
  },
};
