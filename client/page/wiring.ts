// Which control does what. A room's table goes to the page with `addToPage({ controls })`.
import { ApiError } from './asking/api.ts';
import { OUT_OF_REACH } from './asking/ask-server.ts';
import { toast } from './drawing/toast.ts';
import type { RoomIds } from './page-ids.ts';
import { LostModule } from './waiting/bring-files.ts';

/** Of any room: which one a table belongs to is not known here. */
type AnyId = { [Room in keyof RoomIds]: keyof RoomIds[Room] }[keyof RoomIds] & string;

export interface WiringRow {
  /** An id of the page, or a selector whose every match is wired. */
  control: `#${AnyId}` | `.${string}` | `[${string}`;
  /** `wired` runs the action at once, while the table is wired. */
  event: string;
  /** `control` is the element that the row is wired to. */
  action(event: Event, control: HTMLElement): unknown;
}

/** A row for what a press does. */
export const click = (control: WiringRow['control'], action: WiringRow['action']): WiringRow => ({ control, event: 'click', action });

export function wire({ control, event, action }: WiringRow): void {
  const elements = document.querySelectorAll<HTMLElement>(control);
  if (control.startsWith('#') && elements.length === 0) throw new Error(`The page has no ${control}`);
  for (const element of elements) {
    if (event === 'wired') action(new Event(event), element);
    else element.addEventListener(event, (happened) => void act(happened, element, action));
  }
}

/** What a control could not do, for want of a connection say, is told, and reported as any other failure. */
async function act(event: Event, control: HTMLElement, action: WiringRow['action']): Promise<void> {
  // A file choice that is given up sends its "cancel" through the dialog around it.
  if (event.type === 'cancel' && event.target !== control) return;
  try {
    await action(event, control);
  } catch (failure) {
    const why = navigator.onLine ? 'That did not work. Please try again.' : OUT_OF_REACH;
    toast(failure instanceof ApiError || failure instanceof LostModule ? failure.message : why, 'error');
    throw failure;
  }
}
