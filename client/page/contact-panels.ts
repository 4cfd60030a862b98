// Panels of the address book that stand in the place of a contact's card. One is open at a time.
import type { RoomIds } from './page-ids.ts';
import { services } from './services.ts';
import { click, type WiringRow } from './wiring.ts';

type AnyId = { [Room in keyof RoomIds]: keyof RoomIds[Room] }[keyof RoomIds] & string;

/** The panel stands in its room's `contact-panel.html`, its button in `contact-rail.html`. */
export interface ContactPanel {
  panel: `#${AnyId}`;
  button: `#${AnyId}`;
  /** Brings what it shows, each time it is opened. */
  read(): unknown;
}

const panels: ContactPanel[] = [];

function setOpen({ panel, button }: ContactPanel, isOpen: boolean): void {
  document.querySelector<HTMLElement>(panel)!.hidden = !isOpen;
  document.querySelector<HTMLElement>(button)!.ariaPressed = String(isOpen);
}

export const closeContactPanel = (panel: ContactPanel): void => setOpen(panel, false);

/** For whatever else takes their place. */
export function closeContactPanels(): void {
  for (const panel of panels) closeContactPanel(panel);
}

export async function openContactPanel(panel: ContactPanel): Promise<void> {
  closeContactPanels();
  setOpen(panel, true);
  services.contacts?.leaveContactList();
  await panel.read();
}

/** Every panel of a page is known here from the start. */
export const addContactPanels = (added: readonly ContactPanel[]): unknown => panels.push(...added);

export const panelButton = (panel: ContactPanel): WiringRow =>
  click(panel.button, () =>
    document.querySelector<HTMLElement>(panel.panel)!.hidden ? openContactPanel(panel) : closeContactPanel(panel),
  );
