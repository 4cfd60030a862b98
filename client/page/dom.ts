import { deskDialogRoots } from '#windows/floating/lifted-dialog.ts';
import type { Find } from './find.ts';
import type { RoomIds } from './page-ids.ts';

/** The first match in the page, else in a dialog lifted out of it; with a scope, in that scope alone. */
function find(selector: string, scope: ParentNode = document): Element | null {
  const found = scope.querySelector(selector);
  if (found || scope !== document) return found;
  for (const root of deskDialogRoots.values()) {
    const lifted = root.querySelector(selector);
    if (lifted) return lifted;
  }
  return null;
}

/**
 * Finds the elements of a room's own markup, whose ids the compiler knows. A room has one line for it in its `dom.ts`:
 * `export const $ = roomFinder<'mail'>();`
 */
export const roomFinder = <Room extends keyof RoomIds>(): Find<RoomIds[Room]> => find as Find<RoomIds[Room]>;

export const $: Find<RoomIds['page']> = roomFinder<'page'>();

export function $$<Found extends Element = HTMLElement>(selector: string, scope: ParentNode = document): Found[] {
  const roots = scope === document ? [scope, ...deskDialogRoots.values()] : [scope];
  return roots.flatMap((root) => [...root.querySelectorAll<Found>(selector)]);
}
