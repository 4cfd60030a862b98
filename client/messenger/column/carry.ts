// The column is carried by any place that isn't written in, and sized by two fingers. The desk moves it; here is only felt where the hand is.
import { tellCockpit } from './tell.ts';

const FREE =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [popover], dialog, .chat-new, .chat-row-menu, .chat-popup, .chat-card';
/** Two fingers also size it from the field that is written in. */
const OVER = '[popover], dialog, .chat-popup';
const CARRY_PX = 6;
const HOLD_MS = 350;
const STRAY_PX = 8;

interface Point {
  x: number;
  y: number;
}

const isIn = (target: EventTarget | null, places: string): boolean => target instanceof Element && !!target.closest(places);

/** Where a point of the column lies on the desk. */
function onDesk({ clientX, clientY, screenX, screenY }: { clientX: number; clientY: number; screenX: number; screenY: number }): Point {
  try {
    const { left, top } = window.frameElement!.getBoundingClientRect();
    return { x: left + clientX, y: top + clientY };
  } catch {
    return { x: screenX, y: screenY };
  }
}

export function installCarry(): void {
  const { classList } = document.documentElement;
  let began: Point | undefined;
  let isCarried = false;

  const start = (from: Point): void => {
    isCarried = true;
    classList.add('is-grabbed');
    tellCockpit('grab', { key: 'start', value: from });
  };
  const move = (to: Point): void => tellCockpit('grab', { key: 'move', value: to });
  const end = (): void => {
    began = undefined;
    if (!isCarried) return;
    isCarried = false;
    classList.remove('is-grabbed');
    tellCockpit('grab', { key: 'end', value: { x: 0, y: 0 } });
    // Letting go opens nothing.
    const swallow = (click: Event): void => {
      click.preventDefault();
      click.stopPropagation();
    };
    addEventListener('click', swallow, { capture: true, once: true });
    setTimeout(() => removeEventListener('click', swallow, { capture: true }));
  };

  carryByMouse();
  carryByFinger();
  addEventListener('blur', end);
  document.addEventListener('dragstart', (drag) => {
    if (began) drag.preventDefault();
  });

  function carryByMouse(): void {
    let pointer = -1;
    document.addEventListener('pointerdown', (press) => {
      if (press.pointerType === 'touch' || press.button !== 0 || isIn(press.target, FREE)) return;
      pointer = press.pointerId;
      began = onDesk(press);
    });
    document.addEventListener('pointermove', (event) => {
      if (!began || event.pointerId !== pointer || event.pointerType === 'touch') return;
      if ((event.buttons & 1) === 0) {
        end();
        return;
      }
      const now = onDesk(event);
      if (!isCarried) {
        if (Math.hypot(now.x - began.x, now.y - began.y) < CARRY_PX) return;
        start(began);
        (event.target as Element).setPointerCapture(pointer);
      }
      move(now);
    });
    for (const sign of ['pointerup', 'pointercancel'] as const)
      document.addEventListener(sign, (event) => {
        if (event.pointerId === pointer) end();
      });
  }

  function carryByFinger(): void {
    let held: ReturnType<typeof setTimeout> | undefined;
    let isArmed = false;
    let sizes = false;
    const points = (touches: TouchList): Point[] => [...touches].slice(0, 2).map(onDesk);
    const letGo = (): void => {
      clearTimeout(held);
      isArmed = false;
    };
    document.addEventListener(
      'touchstart',
      (touch) => {
        letGo();
        if (touch.touches.length > 1) {
          if (isCarried) end();
          sizes = ![...touch.touches].some(({ target }) => isIn(target, OVER));
          if (sizes) tellCockpit('pinch', { key: 'start', value: points(touch.touches) });
          return;
        }
        if (isIn(touch.target, FREE)) return;
        began = onDesk(touch.touches[0]!);
        held = setTimeout(() => {
          isArmed = true;
        }, HOLD_MS);
      },
      { passive: true },
    );
    document.addEventListener(
      'touchmove',
      (touch) => {
        if (sizes && touch.touches.length > 1) {
          touch.preventDefault();
          tellCockpit('pinch', { key: 'move', value: points(touch.touches) });
          return;
        }
        if (!began) return;
        const now = onDesk(touch.touches[0]!);
        if (!isArmed) {
          // The list scrolls.
          if (Math.hypot(now.x - began.x, now.y - began.y) > STRAY_PX) {
            letGo();
            began = undefined;
          }
          return;
        }
        touch.preventDefault();
        if (!isCarried) start(began);
        move(now);
      },
      { passive: false },
    );
    for (const sign of ['touchend', 'touchcancel'] as const)
      document.addEventListener(sign, ({ touches }) => {
        if (sizes && touches.length < 2) {
          sizes = false;
          tellCockpit('pinch', { key: 'end' });
        }
        if (touches.length > 0) return;
        letGo();
        end();
      });
  }
}
