import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  mail: { title: 'Email', width: 1100, height: 820 },
  message: { title: 'Email', width: 980, height: 860 },
} satisfies Record<string, OwnWindow>;
