// What the page around every feature asks for.

import { readFileSync } from 'node:fs';
import type { SessionSwitch } from '#page/rules/person.ts';
import { row, run } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { anything, oneOf, readFields } from '../base/requests/fields.ts';
import { bondTeamRoutes } from './bond-team.ts';

interface Report {
  message: string;
  where: string;
  page: string;
  at: string;
}
const KEPT_REPORTS = 100;

const cut = (value: unknown, length: number): string => (typeof value === 'string' ? value.slice(0, length) : '');

export const shell: Subsystem = {
  name: 'shell',
  tables: [
    `create table roles (person text not null references people on delete cascade, role text not null check (role in ('organisation', 'bond', 'seller')), detail text not null default '', primary key (person, role));
     create table contact_sync_answers (person text primary key references people on delete cascade, answer text not null);`,
  ],
  routes(app, platform) {
    const { database } = platform;
    const reports: Report[] = [];
    bondTeamRoutes(app, platform);

    app.post('/api/client-errors', forGuests, async (asked) => {
      const report = await readFields(asked, { message: anything, where: anything, page: anything });
      reports.push({
        message: cut(report.message, 300),
        where: cut(report.where, 200),
        page: cut(report.page, 200),
        at: new Date().toISOString(),
      });
      if (reports.length > KEPT_REPORTS) reports.shift();
      return asked.json({});
    });
    app.get('/admin/api/client-errors', (asked) => asked.json({ reports }));

    app.get('/api/session-switch', forGuests, (asked) => {
      const member = signedIn(asked, platform, 'member');
      const open = !!signedIn(asked, platform, 'admin')?.isAdmin;
      return asked.json({
        administration: open ? 'open' : member?.isAdmin ? 'sign-in' : undefined,
        role: open ? 'ADMIN' : '',
        privateBox: !!member,
      } satisfies SessionSwitch);
    });

    app.get('/api/contact-sync/asked', (asked) =>
      asked.json({ asked: !!row(database, 'select 1 from contact_sync_answers where person = ?', asked.get('person').id) }),
    );
    app.put('/api/contact-sync/asked', async (asked) => {
      const { answer } = await readFields(asked, { answer: oneOf('later', 'granted') });
      run(database, 'insert or replace into contact_sync_answers values (?, ?)', asked.get('person').id, answer);
      return asked.json({});
    });

    const worker = readFileSync(new URL('./service-worker.js', import.meta.url));
    app.get('/service-worker', forGuests, (asked) =>
      asked.body(worker, 200, { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-cache' }),
    );
  },
  seed({ database }) {
    run(
      database,
      "insert into roles values ('admin', 'organisation', 'zunt'), ('admin', 'bond', ''), ('seller', 'organisation', 'atelier')",
    );
    run(database, "insert into roles values ('seller', 'seller', 'Atelier Rossi')");
  },
};
