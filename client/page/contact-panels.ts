// Panels of the address book that stand in the place of a contact's card. One is open at a time.
const closers = new Set<() => void>();

/** Every panel says once how it closes. */
export const addContactPanel = (close: () => void): void => void closers.add(close);

/** For whatever else takes their place. */
export function closeContactPanels(): void {
  for (const close of closers) close();
}
