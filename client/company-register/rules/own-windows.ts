import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  register: { title: 'ZUNT XCHG Register', width: 1440, height: 900, path: '/exchange/register?tab=plc' },
} satisfies Record<string, OwnWindow>;
