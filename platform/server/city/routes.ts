// The city's menu, as the main client shows it above the mail, with its example pictures.

import { forGuests } from '../base/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { cityPicture } from './pictures.ts';

const item = (title: string, href: string, picture: string) => ({ title, href, image: `/marketplace/pictures/${picture}.svg` });

const MENU: readonly Record<string, unknown>[] = [
  item('City view', '/marketplace', 'city'),
  item('Robotics hall', '/marketplace/hall/the-future-of-learning-with-robotics', 'robotics'),
  item('Fashion', '/marketplace/hall/fashion', 'fashion'),
  item('Green certificates', '/marketplace/hall/green-certificates', 'green'),
  item('Motor show', '/marketplace/hall/motor-show', 'motor'),
  item('Art auctions', '/marketplace/hall/art-auctions', 'art'),
  item('Legal tower', '/marketplace/hall/corplegal/tower02', 'legal'),
  item('Harbour', '/marketplace/hall/harbour', 'harbour'),
  item('Exchange', '/exchange', 'exchange'),
  item('HOLVANT Bank', '/marketplace/hall/holvant/bank', 'bank'),
  // The menu is kept by many hands. A client shows none of these.
  item('Another site', '//elsewhere.example/', 'city'),
  item('A script', 'javascript:void(0)', 'city'),
  { title: 'A picture from elsewhere', href: '/marketplace', image: 'https://elsewhere.example/city.png' },
];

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
