import { openOwnWindow } from '#page/own-windows/open.ts';
import { ownWindow } from '#page/rules/own-window-table.ts';
import { openLandFrame } from './land-window.ts';

/** Opens a page of the exchange or a hall by its row of the table: in a window of its own, else in this page's land window. */
export function openExchangeTool(key: string): void {
  const row = ownWindow(key);
  if (row && !openOwnWindow(key)) openLandFrame(row.path ?? '/', row.title);
}
