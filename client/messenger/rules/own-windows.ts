import type { OwnWindow } from '#page/rules/own-window-table.ts';

export const ownWindows = {
  messages: { title: 'Chat IXO', width: 750, height: 500, waits: true, onDesk: { float: '1', room: '1' } },
} satisfies Record<string, OwnWindow>;
