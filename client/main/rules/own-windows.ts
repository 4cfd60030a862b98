// The settings, the administration and the city: site pages that no room of the client draws.
import type { OwnWindow } from '#page/rules/own-window-table.ts';

const administration = { width: 1280, height: 900, path: '/admin', onDesk: { embed: '1', desk: '1' } };

export const ownWindows = {
  settings: { title: 'Sign-in and security', width: 1000, height: 820 },
  admin: { title: 'ZUNT Land', ...administration },
  products: { title: 'Products', ...administration },
  bond: { title: 'Green Bond', ...administration },
  business: { title: 'Vuvevozu Vizozar', width: 1280, height: 900, path: '/admin/vendors' },
  land: { title: 'ZUNT Land', width: 1440, height: 900, path: '/marketplace' },
  tower02: { title: 'Tower 02', width: 1440, height: 900, path: '/marketplace/hall/corplegal/tower02' },
  contracts: { title: 'Your contracts', width: 1100, height: 860, path: '/marketplace/contracts' },
  membership: { title: 'Professional membership', width: 1100, height: 860, path: '/marketplace/membership' },
} satisfies Record<string, OwnWindow>;
