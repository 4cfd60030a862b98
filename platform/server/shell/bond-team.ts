// Administrators say who may use the bond team's tools.

import type { BondTeamMember } from '#memberships/rules/records.ts';
import { searchable } from '#page/rules/searchable.ts';
import { rows, run } from '../base/data/database.ts';
import { everybody, type Person, personById } from '../base/people/sessions.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, readFields } from '../base/requests/fields.ts';
import { BLOCKED } from './rights.ts';

const TEAM = '/admin/api/bond/team';
const MOST = 50;

export function bondTeamRoutes(app: App, { database }: Platform): void {
  app.get(TEAM, (asked) => {
    const query = searchable((asked.req.query('q') ?? '').trim());
    const roles = new Map(
      rows<{ person: string; detail: string }>(database, "select person, detail from roles where role = 'bond'").map((one) => [
        one.person,
        one.detail,
      ]),
    );
    // Without words it is the team itself.
    const isWanted = ({ id, name, email }: Person): boolean => (query ? searchable(`${name}\n${email}`).includes(query) : roles.has(id));
    const members = everybody(database)
      .filter(isWanted)
      .slice(0, query ? MOST : undefined)
      .map(({ id, name, email }): BondTeamMember => {
        const detail = roles.get(id);
        return { profileId: id, name, email, access: detail !== undefined && detail !== BLOCKED, blocked: detail === BLOCKED };
      });
    return asked.json({ members });
  });
  app.put(`${TEAM}/:id`, async (asked) => {
    const { access } = await readFields(asked, { access: flag });
    const person = personById(database, asked.req.param('id')) ?? refuse(404, 'This mailbox is not there.');
    run(database, `insert or replace into roles values (?, 'bond', ?)`, person.id, access ? '' : BLOCKED);
    return asked.json({});
  });
}
