// The people and groups that a member can write to.
import { rows } from './database.ts';
import type { Subsystem } from './platform.ts';

export const messenger: Subsystem = {
  name: 'messenger',
  tables: [],
  routes(app, { database }) {
    app.get('/api/message-directory', (asked) =>
      asked.json({
        users: rows(database, 'select id as profileId, name, email from people where id <> ? order by name', asked.get('person').id),
        groups: [],
        avatars: [],
        ownFace: '',
      }),
    );
  },
};
