// The motor show of the city, with a car that visitors walk round, sit in and fly.
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';

export const showcase: Subsystem = {
  name: 'showcase',
  tables: [],
  routes(app, platform) {
    app.get('/marketplace/hall/motor-show', forGuests, (asked) => page(asked, platform, 'motor-show'));
  },
};
