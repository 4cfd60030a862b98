// The city's menu, as the main client shows it above the mail, with its example pictures.
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { MENU } from './menu.ts';
import { cityPicture } from './pictures.ts';

export const city: Subsystem = {
  name: 'city',
  tables: [],
  routes(app) {
    app.get('/marketplace/api/menu', forGuests, (asked) => asked.json({ items: MENU }));
    app.get('/marketplace/pictures/:file{[a-z]+\\.svg}', forGuests, (asked) => {
      const picture = cityPicture(asked.req.param('file').replace('.svg', ''));
      if (!picture) return asked.notFound();
      return asked.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
    });
  },
};
