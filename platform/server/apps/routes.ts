// The app selector, and the addresses under which installed devices know its apps.

import type { Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { ownFace } from '../contacts/faces.ts';

const APPS: Record<string, string> = {
  '/app/bank': '/bank',
  '/app/chat': '/?embed=messages',
};

export const apps: Subsystem = {
  name: 'apps',
  tables: [],
  routes(app, platform) {
    app.get('/app', (asked) => {
      const person = asked.get('person');
      return page(asked, platform, 'apps', { words: { name: person.name, face: ownFace(platform, person) } });
    });
    for (const [address, place] of Object.entries(APPS)) {
      app.get(address, (asked) => {
        const { origin, searchParams } = new URL(asked.req.url);
        const target = new URL(place, origin);
        for (const [name, value] of searchParams) target.searchParams.set(name, value);
        return asked.redirect(target.pathname + target.search);
      });
    }
  },
};
