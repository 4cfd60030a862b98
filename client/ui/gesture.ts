export interface Drag {
  /** How far the pointer went since the press. */
  x: number;
  y: number;
  event: PointerEvent;
}
export interface Gesture {
  /** Answers false when this press is none of the gesture's business. */
  start?(event: PointerEvent): boolean | undefined;
  /** At most once a frame, with the newest place of the pointer. */
  move(drag: Drag): void;
  /** On release, and when the pointer is taken away. */
  end?(drag: Drag): void;
}

/** Follows a pointer from its press on `element` to its release, wherever it goes meanwhile. Returns a function that stops listening. */
export function gesture(element: HTMLElement, { start, move, end }: Gesture): () => void {
  const listening = new AbortController();
  element.addEventListener(
    'pointerdown',
    (press) => {
      if (press.button !== 0 || start?.(press) === false) return;
      element.setPointerCapture(press.pointerId);
      const pressed = new AbortController();
      const { signal } = pressed;
      let latest = press;
      let frame = 0;
      const drag = (): Drag => ({ x: latest.clientX - press.clientX, y: latest.clientY - press.clientY, event: latest });
      const finish = (): void => {
        if (signal.aborted) return;
        pressed.abort();
        if (frame) {
          cancelAnimationFrame(frame);
          move(drag());
        }
        end?.(drag());
      };
      const follow = (event: PointerEvent): void => {
        if (event.pointerId !== press.pointerId) return;
        latest = event;
        // A mouse that comes back with no button pressed was released where nobody saw it.
        if (event.pointerType === 'mouse' && event.buttons === 0) {
          finish();
          return;
        }
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          move(drag());
        });
      };
      element.addEventListener('pointermove', follow, { signal });
      element.addEventListener('pointerup', finish, { signal });
      element.addEventListener('pointercancel', finish, { signal });
      element.addEventListener('lostpointercapture', finish, { signal });
    },
    { signal: listening.signal },
  );
  return () => listening.abort();
}
