import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  letter: { title: 'Letter Creator', width: 1100, height: 900, waits: true, dialog: true },
} satisfies Record<string, OwnWindow>;
