import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  xchg: { title: 'ZUNT XCHG', width: 1440, height: 900, path: '/exchange/market' },
  futures: { title: 'ZUNT XCHG Futures', width: 1440, height: 900, path: '/exchange/futures' },
} satisfies Record<string, OwnWindow>;
