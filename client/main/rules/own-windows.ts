// Site pages, and the settings.
import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  settings: { title: 'Sign-in and security', width: 1000, height: 820 },
  admin: { title: 'ZUNT Land', width: 1280, height: 900, path: '/admin' },
  bank: { title: 'HOLVANT Banking', width: 1200, height: 880, path: '/marketplace/hall/holvant/bank' },
  bankback: { title: 'HOLVANT Banking · Back office', width: 1280, height: 900, path: '/admin/bank/holvant' },
  xchg: { title: 'ZUNT XCHG', width: 1440, height: 900, path: '/exchange/market' },
  futures: { title: 'ZUNT XCHG Futures', width: 1440, height: 900, path: '/exchange/futures' },
  register: { title: 'ZUNT XCHG Register', width: 1440, height: 900, path: '/exchange/register?tab=plc' },
  tower02: { title: 'Tower 02', width: 1440, height: 900, path: '/marketplace/hall/corplegal/tower02' },
  land: { title: 'ZUNT Land', width: 1440, height: 900, path: '/marketplace' },
  contracts: { title: 'Your contracts', width: 1100, height: 860, path: '/marketplace/contracts' },
  products: { title: 'Products', width: 1280, height: 900, path: '/admin' },
  bond: { title: 'Green Bond', width: 1280, height: 900, path: '/admin' },
  membership: { title: 'Professional membership', width: 1100, height: 860, path: '/marketplace/membership' },
  business: { title: 'Vuvevozu Vizozar', width: 1280, height: 900, path: '/admin/vendors' },
  cards: { title: 'Cardwright', width: 1240, height: 900, path: '/marketplace/hall/holvant/card-suite' },
} satisfies Record<string, OwnWindow>;
