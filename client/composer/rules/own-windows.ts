import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  compose: { title: 'New message', width: 920, height: 860, waits: true, dialog: true },
} satisfies Record<string, OwnWindow>;
