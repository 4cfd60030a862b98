// The places that have not opened yet: each says what it will be. Whoever builds one takes its line away.
import { isPublicPdfPath } from '#windows/rules/link-kinds.ts';
import { alsoForMembers, forGuests } from '../base/people/access.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { shownMenu } from '../city/menu.ts';
import { rightsOf } from '../shell/rights.ts';
import { openShops } from '../shops/shops.ts';

interface Place {
  title: string;
  /** One sentence: what will stand there. */
  purpose: string;
  /** One of the symbols that the page carries. */
  icon: string;
  /** One of the city's pictures, in place of the symbol. */
  picture?: string;
  /** Where whoever was brought here can go on. */
  way?: Way;
}
interface Way {
  label: string;
  href: string;
}

const OFFICE: Way = { label: 'Go to your office', href: '/office' };
const EXCHANGE: Way = { label: 'Go to the exchange', href: '/exchange' };
const BANK: Way = { label: 'Go to the bank', href: '/marketplace/hall/holvant/bank' };
const MOTOR_SHOW: Way = { label: 'See the motor show', href: '/marketplace/hall/motor-show' };
/** Stands for the shop that opened last. */
const SHOP: Way = { label: 'See an open shop', href: '' };

const forMembers: Record<string, Place> = {
  // Members come here too, once their sign-in has ended.
  '/chatixo/': {
    title: 'Chat IXO',
    purpose: 'Sign in to open your chats. Guests will join a chat here.',
    icon: 'i-messages-square',
    way: { label: 'Sign in', href: '/register?next=%2Fchatixo%2Fmessages%3Fembed%3Dmessages' },
  },
  '/dezezir/checkout': { title: 'Checkout', purpose: 'You will pay for your programme here.', icon: 'i-credit-card', way: BANK },
  '/exchange/converter': {
    ...{ title: 'ZUNT XCHG Converter', purpose: 'Securities will become rolling tokens here.', icon: 'i-chart-line' },
    ...{ picture: 'exchange', way: EXCHANGE },
  },
  '/exchange/futures': {
    ...{ title: 'ZUNT XCHG Futures', purpose: 'Futures will be traded here.', icon: 'i-chart-line' },
    ...{ picture: 'exchange', way: EXCHANGE },
  },
  '/exchange/robot': {
    ...{ title: 'Trading robot', purpose: 'RAVAV will trade by your rules here.', icon: 'i-chart-candlestick' },
    ...{ picture: 'robotics', way: EXCHANGE },
  },
  '/get-app': { title: 'The ZUNT apps', purpose: 'You will install ZUNT on your phone and computer from here.', icon: 'i-badge-check' },
  '/marketplace': {
    ...{ title: 'ZUNT Land', purpose: 'The city will stand here, with its halls, towers and shops.', icon: 'i-map' },
    ...{ picture: 'city', way: MOTOR_SHOW },
  },
  '/marketplace/contracts': { title: 'Your contracts', purpose: 'All your contracts will be kept here.', icon: 'i-file-signature' },
  '/marketplace/hall/corplegal/tower02': {
    ...{ title: 'Tower 02', purpose: 'Companies will be founded here.', icon: 'i-building-2' },
    ...{ picture: 'legal', way: { label: 'Form a company in the register', href: '/exchange/register' } },
  },
  '/marketplace/hall/holvant': {
    ...{ title: 'HOLVANT', purpose: 'The hall of the bank will open here.', icon: 'i-landmark' },
    ...{ picture: 'bank', way: BANK },
  },
  '/marketplace/hall/:hall/children': {
    ...{ title: 'Children', purpose: 'Children will learn and build here.', icon: 'i-sparkles' },
    ...{ picture: 'robotics', way: MOTOR_SHOW },
  },
  '/marketplace/hall/:hall': {
    ...{ title: 'Hall', purpose: 'This hall of the city will open here.', icon: 'i-landmark' },
    ...{ picture: 'city', way: MOTOR_SHOW },
  },
  '/marketplace/membership': { title: 'Professional membership', purpose: 'Professionals will join here.', icon: 'i-badge-check' },
  '/marketplace/shop/cart': { title: 'Basket', purpose: 'No basket is kept here.', icon: 'i-shopping-basket', way: SHOP },
  '/marketplace/shop/checkout': { title: 'Checkout', purpose: 'You will pay for your basket here.', icon: 'i-credit-card', way: SHOP },
  '/marketplace/shop/:shop': { title: 'Shop', purpose: 'This shop will show its goods here.', icon: 'i-store', way: SHOP },
  '/my-hall': { title: 'My hall', purpose: 'Your own hall in the city will be here.', icon: 'i-building-2', picture: 'city' },
  '/my-shop': {
    ...{ title: 'Shop', purpose: 'You run your own shop from here, once you have chosen a plan for it.', icon: 'i-store' },
    way: { label: 'Shop membership', href: '/?embed=contacts&step=shop' },
  },
  '/privacy': { title: 'Privacy', purpose: 'How ZUNT keeps your data will be written here.', icon: 'i-shield-check' },
  '/window-loading': { title: 'One moment', purpose: 'This window is on its way.', icon: 'i-hourglass', way: { label: '', href: '' } },
  '/register/dezezir': {
    ...{ title: 'DEZEZir', purpose: 'You will open your bank account here.', icon: 'i-landmark' },
    ...{ picture: 'bank', way: BANK },
  },
};

const forAdministrators: Record<string, Place> = {
  '/admin': { title: 'Administration', purpose: 'Members, mailboxes and products will be looked after here.', icon: 'i-shield' },
  '/admin/bank/holvant/cards': {
    title: 'Card management',
    purpose: 'The cards of all members will be looked after here.',
    icon: 'i-id-card',
  },
  '/admin/bank/holvant/direct-transfer': {
    title: 'IP-to-IP Transfer Server',
    purpose: 'Banks will send money to each other from here.',
    icon: 'i-landmark',
  },
  '/admin/vendors': { title: 'Vuvevozu Vizozar', purpose: 'Sellers will be looked after here.', icon: 'i-briefcase-business' },
};

const words = ({ title, purpose, icon, picture = '', way = OFFICE }: Place) => ({
  words: { title, purpose, icon, picture: picture && `/marketplace/pictures/${picture}.svg`, ...way },
});

/** A hall of the city's menu has its name and picture from there, and a shop leads to one that is open. */
function placeAt(address: string, place: Place, { database }: Platform): Place {
  const known = shownMenu.find(({ href }) => href === address);
  const picture = known && /\/(\w+)\.svg$/.exec(known.image)?.[1];
  const [shop] = place.way === SHOP ? openShops(database, 1) : [];
  return {
    ...place,
    ...(known && place.title === 'Hall' && { title: known.title }),
    ...(picture && { picture }),
    ...(place.way === SHOP && { way: shop ? { ...SHOP, href: `/marketplace/shop/${encodeURIComponent(shop.id)}` } : MOTOR_SHOW }),
  };
}

/** For people who followed a link that leads nowhere. */
export async function nowhere(asked: Asked, platform: Platform): Promise<Response> {
  const place = { title: 'Nothing here', purpose: 'There is nothing at this address.', icon: 'i-map' };
  const { body, headers } = await page(asked, platform, 'place', words(place));
  // Asked for again it comes whole: no browser keeps it.
  headers.delete('ETag');
  return new Response(body, { status: 404, headers });
}

export const places: Subsystem = {
  name: 'places',
  tables: [],
  routes(app, platform) {
    // An administrator's way back to the mailbox that is open beside the administration.
    app.get('/admin/open-user-platform', forGuests, (asked) => asked.redirect('/?app=1&view=mail'));

    // A PDF that anybody may read, and no other file of the site.
    app.get('/documents/read', forGuests, (asked) => {
      const file = asked.req.query('file');
      if (!isPublicPdfPath(file)) return nowhere(asked, platform);
      const words = file.slice(file.lastIndexOf('/') + 1, -'.pdf'.length).replace(/[-_]+/g, ' ');
      // Some are kept under a long number.
      const title = /^[\da-f ]{16,}$/i.test(words) ? 'Document' : words.charAt(0).toUpperCase() + words.slice(1);
      return page(asked, platform, 'document', { words: { file, title } });
    });

    for (const [address, place] of Object.entries(forMembers))
      app.get(address, forGuests, (asked) => page(asked, platform, 'place', words(placeAt(asked.req.path, place, platform))));
    // Whoever sells products or works for the bond opens their part of it from the office.
    const forTheirs = alsoForMembers((_, { id }) => {
      const { productSeller, bondTeam } = rightsOf(platform, id);
      return productSeller || bondTeam;
    });
    app.get('/admin', forTheirs);
    for (const [address, place] of Object.entries(forAdministrators))
      app.get(address, (asked) => page(asked, platform, 'place', words(place)));

    if (!platform.settings.exampleData) return;
    // What a page that lets nobody frame it does to the links that lead to it.
    app.get('/demo/unframed', forGuests, async (asked) => {
      const answer = await page(
        asked,
        platform,
        'place',
        words({ title: 'On its own', purpose: 'This page shows in no frame.', icon: 'i-shield' }),
      );
      answer.headers.set('X-Frame-Options', 'DENY');
      answer.headers.set('Content-Security-Policy', "default-src 'self'; frame-ancestors 'none'");
      return answer;
    });
  },
};
