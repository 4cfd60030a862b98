// The keyboard goes on where somebody works. A save, a send or a deletion takes away, hides or puts to sleep what was pressed, and browsers
// then begin at the page's start. The focus goes to the same control, drawn anew; else to the row in which it stood or to the heading
// there, and never to the control of another row. Whoever closes a window goes on at what they had pressed before it.

const LOOK_MS = 100;
/** What was taken away may be drawn anew a moment later. */
const PATIENCE_MS = 300;
/** An answer that takes longer finds somebody who has gone on. */
const LONGEST_MS = 15_000;

/** On a phone the window that was asked for hides the page, and a place there would bring that back in front. */
const WHOLE_SCREEN = '.room-windows.is-phone.is-used-last';
const HEADINGS = 'h1, h2, h3, h4, legend, [role="heading"]';
const ROWS = '[data-key], li, tr, article, [role="row"], [role="listitem"], [role="option"]';

/** A control that was pressed, and what finds it again once it is drawn anew. */
interface Press {
  control: HTMLElement;
  name: string;
  /** From the control outwards. */
  around: readonly HTMLElement[];
}

/** What a press by keys does, which may take the focus from its control. */
interface Work extends Press {
  /** Those before the control, the nearest first. */
  headings: readonly HTMLElement[];
  at: number;
  lostAt?: number;
  next?(): HTMLElement | null;
  /** Where the focus waits meanwhile. */
  stand?: HTMLElement;
}

/** The last one, until somebody takes a pointer. */
let work: Work | undefined;
/** Looks after it until they have gone on. */
let looking: ReturnType<typeof setInterval> | undefined;
/** What was pressed with a pointer last, and with keys since, the newest last. What opened the window of that press stands before it. */
let pressed: Press[] = [];
const REMEMBERED = 8;
/** Whether a key was pressed after the pointer. */
let isByKeys = false;

const nameOf = (control: HTMLElement): string => `${control.localName} ${control.ariaLabel ?? control.textContent!.trim()}`;
const isSeen = (element: HTMLElement): boolean => element.isConnected && element.checkVisibility({ visibilityProperty: true });
const isAwake = (element: HTMLElement): boolean => isSeen(element) && !element.matches(':disabled, [inert] *');

function notePress(control: HTMLElement): Press {
  const around: HTMLElement[] = [];
  for (let part = control.parentElement; part && part !== document.body; part = part.parentElement) around.push(part);
  const press = { control, name: nameOf(control), around };
  pressed.push(press);
  return press;
}

function begin(control: HTMLElement): void {
  const headings = [...document.querySelectorAll<HTMLElement>(HEADINGS)].filter(
    (heading) => heading.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  work = { ...notePress(control), headings: headings.reverse(), at: performance.now() };
  if (pressed.length > REMEMBERED) pressed.shift();
  looking ??= setInterval(look, LOOK_MS);
}

function end(): void {
  clearInterval(looking);
  looking = undefined;
}

const isLost = (): boolean => {
  const { activeElement: active } = document;
  return !active || active === document.body || !isAwake(active as HTMLElement);
};

/** Leads from a window that closes to what opened it. Browsers and the desk do so too, except to a button that slept while it opened. */
export function goBackFrom(win: Element): void {
  const opener = pressed.findLast(({ around }) => !around.some((part) => part === win || part.matches('dialog:not([open])')));
  if (opener) sameControl(opener)?.focus({ preventScroll: true });
}

function look(): void {
  const { control, at, stand } = work!;
  const now = performance.now();
  const { activeElement: active } = document;
  const lost = isLost();
  const hasGoneOn = (!lost && active !== control && active !== stand) || !!document.querySelector(WHOLE_SCREEN);
  if (hasGoneOn || now - at > LONGEST_MS) {
    end();
    return;
  }
  // What it opened, in the page around or in another window, has the focus now.
  if (!document.hasFocus() || (!lost && active === control)) return;
  const same = sameControl(work!);
  if (same) {
    same.focus({ preventScroll: true });
    if (same !== control) begin(same);
    return;
  }
  work!.lostAt ??= now;
  if (!lost || now - work!.lostAt < PATIENCE_MS) return;
  // One that sleeps wakes when the work is done, unless that leads to a place of its own.
  const place = work!.next?.() ?? (isSeen(control) ? undefined : rowOrHeading(work!));
  if (!place) return;
  // A button or a row that the Tab key reaches stays within its reach.
  if (place.tabIndex < 0) place.tabIndex = -1;
  place.focus();
  work!.stand = place;
}

function sameControl({ control, name, around }: Press): HTMLElement | undefined {
  if (isAwake(control)) return control;
  const byId = control.id && document.getElementById(control.id);
  if (byId) return isAwake(byId) ? byId : undefined;
  let row: string | undefined;
  for (const part of around) {
    if (!part.isConnected) {
      // What is gone with its row stands in no other one.
      if (part.dataset.key) row ??= part.dataset.key;
      else if (part.matches(ROWS)) return undefined;
      continue;
    }
    const place = row === undefined ? part : part.querySelector<HTMLElement>(`[data-key="${CSS.escape(row)}"]`);
    const alike = [...(place?.querySelectorAll<HTMLElement>(control.localName) ?? [])].filter(
      (one) => isAwake(one) && nameOf(one) === name,
    );
    return alike.length === 1 ? alike[0] : undefined;
  }
  return undefined;
}

function rowOrHeading({ around, headings }: Work): HTMLElement | undefined {
  const places = around.filter(isSeen);
  const row = places.find((part) => part.matches(ROWS) && !part.querySelector(HEADINGS));
  if (row) return row;
  for (const part of places) {
    const before = headings.find((heading) => part.contains(heading) && isSeen(heading));
    // What was drawn in its place has a heading of its own.
    const heading = before ?? [...part.querySelectorAll<HTMLElement>(HEADINGS)].find(isSeen);
    if (heading) return heading;
  }
  return headings.find(isSeen);
}

/**
 * What was done leads to a place of its own, such as the row of what was saved, if it is there by then. Where the control sleeps until the
 * answer, it is said after that: an Enter there meanwhile is still meant for the control.
 */
export function goOnAt(next: () => HTMLElement | null): void {
  if (work) work.next = next;
}

const WRITTEN_IN = 'textarea, [contenteditable], [contenteditable] *';

/** Called once in a window. */
export function keepFocus(): void {
  addEventListener(
    'keydown',
    ({ key, target }) => {
      isByKeys = true;
      // What is put away, such as a field for a new name, leads back to the button that brought it.
      if (key === 'Escape') setTimeout(() => document.hasFocus() && isLost() && goBackFrom(target as Element), PATIENCE_MS);
      if (key !== 'Enter' && key !== 'Delete' && (key !== ' ' || (target as Element).matches('input:not([type="checkbox"])'))) return;
      if (target instanceof HTMLElement && target !== document.body && !target.matches(WRITTEN_IN)) begin(target);
    },
    { capture: true },
  );
  // A file is chosen in a window of the system, which takes its time.
  addEventListener(
    'change',
    ({ target }) => {
      if ((target as Element).matches('[type="file"]') && work) {
        work.at = performance.now();
        looking ??= setInterval(look, LOOK_MS);
      }
    },
    { capture: true },
  );
  // A menu takes the focus from the button that opened it.
  addEventListener(
    'toggle',
    ({ target, newState }) => {
      if (newState !== 'open' || (target as HTMLElement).role !== 'menu') return;
      const opener = document.querySelector<HTMLButtonElement>('button:focus-visible');
      if (opener?.popoverTargetElement !== target) return;
      (target as HTMLElement).querySelector<HTMLElement>('[role="menuitem"]:not([tabindex="-1"], :disabled)')?.focus();
    },
    { capture: true },
  );
  addEventListener('close', ({ target }) => isByKeys && isLost() && goBackFrom(target as Element), { capture: true });
  // Whoever points sees where they are.
  addEventListener(
    'pointerdown',
    ({ target }) => {
      end();
      work = undefined;
      isByKeys = false;
      // On a Mac a pressed button has no focus, so browsers don't lead back to it from the window that it opened.
      const at = target instanceof Element ? target : undefined;
      const win = at?.closest('dialog');
      pressed = win ? pressed.filter(({ around }) => !around.includes(win)) : [];
      const button = at?.closest<HTMLElement>('button, a[href], summary');
      if (button) notePress(button);
    },
    { capture: true },
  );
}
