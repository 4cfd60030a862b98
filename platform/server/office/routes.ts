// The office desk, where members land after signing in.
import { glassRow } from '#messenger/rules/glass-ten.ts';
import type { Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';

export const office: Subsystem = {
  name: 'office',
  tables: [],
  routes(app, platform) {
    app.get('/office', (asked) => {
      const person = asked.get('person');
      const words = { name: person.name.split(' ')[0] ?? '', profile: mailboxesOf(platform, person)[0]?.id ?? '' };
      return page(asked, platform, 'office', { words, part: glassRow() });
    });
  },
};
