// Which control does what. Each subsystem adds its own table when it is installed; the start wires them all, once.

export interface WiringRow {
  /** An id of the page with its `#`, or a selector whose every match is wired. */
  control: string;
  event: string;
  /** `control` is the element that the row is wired to. */
  action(event: Event, control: HTMLElement): unknown;
}

const tables: (readonly WiringRow[])[] = [];

export function addWiring(rows: readonly WiringRow[]): void {
  tables.push(rows);
}

/** Wires every table. A control that is missing is named once, to `missing`, and the rest goes on. */
export function wireAll(missing: (control: string) => void): void {
  let told = false;
  for (const { control, event, action } of tables.flat()) {
    const elements = document.querySelectorAll<HTMLElement>(control);
    if (elements.length === 0 && control.startsWith('#') && !told) {
      told = true;
      missing(control);
    }
    for (const element of elements) element.addEventListener(event, (happened) => void action(happened, element));
  }
}
