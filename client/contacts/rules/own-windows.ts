import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  contacts: { title: 'Vadozud Evereravo', width: 1000, height: 820, waits: true, dialog: true },
} satisfies Record<string, OwnWindow>;
