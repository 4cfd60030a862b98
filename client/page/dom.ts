import { deskDialogRoots } from '#windows/lifted-dialog.ts';
import type { Find } from './find.ts';
import type { PageIds } from './page-ids.ts';

/** The first match in the page, else in a dialog lifted out of it; with a scope, in that scope alone. */
export const $ = ((selector: string, scope: ParentNode = document) => {
  const found = scope.querySelector(selector);
  if (found || scope !== document) return found;
  for (const root of deskDialogRoots.values()) {
    const lifted = root.querySelector(selector);
    if (lifted) return lifted;
  }
  return null;
}) as Find<PageIds['main']>;

export function $$<Found extends Element = HTMLElement>(selector: string, scope: ParentNode = document): Found[] {
  const roots = scope === document ? [scope, ...deskDialogRoots.values()] : [scope];
  return roots.flatMap((root) => [...root.querySelectorAll<Found>(selector)]);
}
