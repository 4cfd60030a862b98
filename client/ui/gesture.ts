export interface Drag {
  /** How far the pointer went since the press. */
  x: number;
  y: number;
  event: PointerEvent;
}
interface Following {
  /** By so many pixels a press may stray and still be a click: the pointer is held, and its way told, only beyond them. */
  slack?: number;
  /** At most once a frame, with the newest place of the pointer. */
  move(drag: Drag): void;
  /** On release, and when the pointer is taken away, such as by a finger that scrolls. */
  end?(drag: Drag, isTaken: boolean): void;
}
interface Gesture extends Following {
  /** Answers false when this press is none of the gesture's business. */
  start?(event: PointerEvent): boolean | undefined;
}

/** Follows each pointer pressed on `element` until its release, wherever it goes meanwhile. Returns a function that stops listening. */
export function gesture(element: HTMLElement, { start, ...following }: Gesture): () => void {
  const listening = new AbortController();
  element.addEventListener(
    'pointerdown',
    (press) => {
      if (press.button === 0 && start?.(press) !== false) follow(press, element, following);
    },
    { signal: listening.signal },
  );
  return () => listening.abort();
}

/** Follows the pointer of one press. Returns a function that ends it early. */
export function follow(press: PointerEvent, element: HTMLElement, { slack = 0, move, end }: Following): () => void {
  const page = element.ownerDocument.defaultView!;
  const pressed = new AbortController();
  const { signal } = pressed;
  let latest = press;
  let frame = 0;
  const drag = (): Drag => ({ x: latest.clientX - press.clientX, y: latest.clientY - press.clientY, event: latest });
  let isHeld = false;
  const hold = (): void => {
    isHeld = true;
    try {
      element.setPointerCapture(press.pointerId);
    } catch {
      // Released already, or a device without capture.
    }
  };
  const finish = (isTaken = false): void => {
    if (signal.aborted) return;
    pressed.abort();
    if (frame) {
      cancelAnimationFrame(frame);
      move(drag());
    }
    if (element.hasPointerCapture(press.pointerId)) element.releasePointerCapture(press.pointerId);
    end?.(drag(), isTaken);
  };
  const released = (event: PointerEvent): void => {
    if (event.pointerId !== press.pointerId) return;
    // A finger is held by what it pressed, until this element takes it over.
    const isTakenOver = event.type === 'lostpointercapture' && (!isHeld || element.hasPointerCapture(event.pointerId));
    if (!isTakenOver) finish(event.type === 'pointercancel');
  };
  const moved = (event: PointerEvent): void => {
    if (event.pointerId !== press.pointerId) return;
    // A mouse that comes back with no button pressed was released where nobody saw it.
    if (event.pointerType !== 'touch' && event.buttons === 0) {
      finish();
      return;
    }
    latest = event;
    if (!isHeld && Math.hypot(drag().x, drag().y) <= slack) return;
    if (!isHeld) hold();
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      move(drag());
    });
  };
  // Heard on the window, which sees the pointer also where the element could not capture it.
  const everywhere = { capture: true, signal };
  page.addEventListener('pointermove', moved, everywhere);
  page.addEventListener('pointerup', released, everywhere);
  page.addEventListener('pointercancel', released, everywhere);
  page.addEventListener('lostpointercapture', released, everywhere);
  page.addEventListener('blur', () => finish(true), { signal });
  page.addEventListener('pagehide', () => finish(true), { signal });
  if (slack === 0) hold();
  return () => finish(true);
}
