// The places that have not opened yet: each says what it will be. Whoever builds one takes its line away.
import { forGuests } from '../base/access.ts';
import { page } from '../base/pages.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { drawOpenPlaces } from './open-places.ts';

interface Place {
  title: string;
  /** One sentence: what will stand there. */
  purpose: string;
  /** One of the symbols that the page carries. */
  icon: string;
  /** For whoever was brought here and wants to go on. */
  way?: { label: string; href: string };
}

const forMembers: Record<string, Place> = {
  // Members come here too, once their sign-in has ended.
  '/chatixo/': {
    title: 'Chat IXO',
    purpose: 'Sign in to open your chats. Guests will join a chat here.',
    icon: 'i-messages-square',
    way: { label: 'Sign in', href: '/register?next=%2Fchatixo%2Fmessages%3Fembed%3Dmessages' },
  },
  '/dezezir/checkout': { title: 'Checkout', purpose: 'You will pay for your programme here.', icon: 'i-credit-card' },
  '/documents/read': { title: 'Document', purpose: 'Documents will open here to be read.', icon: 'i-file-text' },
  '/exchange/converter': { title: 'ZUNT XCHG Converter', purpose: 'Securities will become rolling tokens here.', icon: 'i-chart-line' },
  '/exchange/futures': { title: 'ZUNT XCHG Futures', purpose: 'Futures will be traded here.', icon: 'i-chart-line' },
  '/exchange/robot': { title: 'Trading robot', purpose: 'RAVAV will trade by your rules here.', icon: 'i-chart-candlestick' },
  '/get-app': { title: 'The ZUNT apps', purpose: 'You will install ZUNT on your phone and computer from here.', icon: 'i-badge-check' },
  '/marketplace': { title: 'ZUNT Land', purpose: 'The city will stand here, with its halls, towers and shops.', icon: 'i-map' },
  '/marketplace/contracts': { title: 'Your contracts', purpose: 'All your contracts will be kept here.', icon: 'i-file-signature' },
  '/marketplace/hall/corplegal/tower02': { title: 'Tower 02', purpose: 'Companies will be founded here.', icon: 'i-building-2' },
  '/marketplace/hall/holvant': { title: 'HOLVANT', purpose: 'The hall of the bank will open here.', icon: 'i-landmark' },
  '/marketplace/hall/:hall/children': { title: 'Children', purpose: 'Children will learn and build here.', icon: 'i-sparkles' },
  '/marketplace/hall/:hall': { title: 'Hall', purpose: 'This hall of the city will open here.', icon: 'i-landmark' },
  '/marketplace/membership': { title: 'Professional membership', purpose: 'Professionals will join here.', icon: 'i-badge-check' },
  '/marketplace/shop/cart': { title: 'Basket', purpose: 'What you choose in the shops will be kept here.', icon: 'i-shopping-basket' },
  '/marketplace/shop/checkout': { title: 'Checkout', purpose: 'You will pay for your basket here.', icon: 'i-credit-card' },
  '/marketplace/shop/:shop': { title: 'Shop', purpose: 'This shop will show its goods here.', icon: 'i-store' },
  '/my-hall': { title: 'My hall', purpose: 'Your own hall in the city will be here.', icon: 'i-building-2' },
  '/my-shop': { title: 'Shop', purpose: 'You will run your own shop from here.', icon: 'i-store' },
  '/privacy': { title: 'Privacy', purpose: 'How ZUNT keeps your data will be written here.', icon: 'i-shield-check' },
  '/window-loading': { title: 'One moment', purpose: 'This window is on its way.', icon: 'i-hourglass' },
  '/register/dezezir': { title: 'DEZEZir', purpose: 'You will open your bank account here.', icon: 'i-landmark' },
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

const words = ({ title, purpose, icon, way = { label: '', href: '' } }: Place) => ({ words: { title, purpose, icon, ...way } });

/** For people who followed a link that leads nowhere. */
export async function nowhere(asked: Asked, platform: Platform): Promise<Response> {
  const way = { label: 'Go to your office', href: '/office' };
  const place = { title: 'Nothing here', purpose: 'There is nothing at this address.', icon: 'i-map', way };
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

    for (const [address, place] of Object.entries(forMembers)) {
      const isOfTheCity = /^\/(?:marketplace|my-hall|my-shop)/.test(address);
      const open = (): { part?: string } => (isOfTheCity ? { part: drawOpenPlaces(platform) } : {});
      app.get(address, forGuests, (asked) => page(asked, platform, 'place', { ...words(place), ...open() }));
    }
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
