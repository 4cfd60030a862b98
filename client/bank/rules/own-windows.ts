import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  bank: { title: 'HOLVANT Banking', width: 1200, height: 880, path: '/marketplace/hall/holvant/bank', onDesk: { from: 'room' } },
  bankback: {
    title: 'HOLVANT Banking · Back office',
    width: 1280,
    height: 900,
    path: '/admin/bank/holvant',
    onDesk: { from: 'window' },
  },
  cards: { title: 'Cardwright', width: 1240, height: 900, path: '/marketplace/hall/holvant/card-suite', onDesk: { from: 'window' } },
} satisfies Record<string, OwnWindow>;
