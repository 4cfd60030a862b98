import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  documents: { title: 'DOROVarez', width: 1100, height: 820 },
} satisfies Record<string, OwnWindow>;
