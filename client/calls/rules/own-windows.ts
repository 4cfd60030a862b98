import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  conference: { title: 'Video conference', width: 1000, height: 760, waits: true, dialog: true },
} satisfies Record<string, OwnWindow>;
