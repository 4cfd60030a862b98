// The motor show of the city, with a car that visitors walk round, sit in and fly.
import { forGuests } from '../base/access.ts';
import { page } from '../base/pages.ts';
import type { Subsystem } from '../base/platform.ts';

export const showcase: Subsystem = {
  name: 'showcase',
  tables: [],
  routes(app, platform) {
    app.get('/marketplace/hall/motor-show', forGuests, (asked) => page(asked, platform, 'motor-show'));
  },
};
