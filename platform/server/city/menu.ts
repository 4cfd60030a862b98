// The city's menu, as the main client and the shops show it.
import { type HeaderMenuItem, headerMenuItems } from '#page/rules/city-menu.ts';

const item = (title: string, href: string, picture: string) => ({ title, href, image: `/marketplace/pictures/${picture}.svg` });

export const MENU: readonly Record<string, unknown>[] = [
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

/** What of it can be shown. */
export const shownMenu: readonly HeaderMenuItem[] = headerMenuItems({ items: MENU });
