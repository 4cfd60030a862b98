// The full-screen button of a page, and the height at which the page draws what fills the screen.
import { isSmallScreen } from '../rules/device.ts';

const root = document.documentElement;
/** How long a request for the whole screen may take before the page fills its window instead. */
const ANSWER = 250;
const KEYBOARD_GOES = 300;
const TYPED_IN = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** Older browsers know these by another name. */
interface OldDocument extends Document {
  webkitFullscreenElement?: Element | null;
  webkitExitFullscreen?(): void;
}
interface OldElement extends HTMLElement {
  webkitRequestFullscreen?(): void;
}
const CHANGES = ['fullscreenchange', 'webkitfullscreenchange'];

const isNative = (): boolean => !!(document.fullscreenElement ?? (document as OldDocument).webkitFullscreenElement);

export function startFullscreenToggle(): void {
  keepScreenHeight();
  const button = document.querySelector<HTMLElement>('[data-fullscreen]');
  if (button) bindButton(button);
}

/** Neither a browser's bars that come and go nor the keyboard may make a picture jump that is as high as the screen. */
function keepScreenHeight(): void {
  let tallest = 0;
  let width = 0;
  const measure = (afresh = false): void => {
    if ((visualViewport?.scale ?? 1) > 1.01 || document.activeElement?.matches(TYPED_IN)) return;
    const phone = matchMedia('(pointer: coarse)').matches && screen.width > 0 && isSmallScreen(screen);
    if (afresh || innerWidth !== width || !phone) tallest = 0;
    width = innerWidth;
    tallest = Math.max(tallest, innerHeight, appHeight());
    root.style.setProperty('--screen-h', `${tallest}px`);
  };
  measure();
  addEventListener('resize', () => measure());
  addEventListener('orientationchange', () => measure(true));
  for (const change of CHANGES) document.addEventListener(change, () => measure(true));
  addEventListener('focusout', () => setTimeout(measure, KEYBOARD_GOES));
}

/** In the platform's own app on an iPhone the page has the whole screen, the way it is held. */
function appHeight(): number {
  if (!/ZUNTLandApp/.test(navigator.userAgent) || !/iPhone|iPod/.test(navigator.userAgent)) return 0;
  const sides = [screen.width, screen.height];
  return innerWidth > innerHeight ? Math.min(...sides) : Math.max(...sides);
}

function bindButton(button: HTMLElement): void {
  /** A hall has an expanded and a restored view of its own. */
  const isHall = ['expanded', 'restored'].includes(root.dataset.fullscreenView ?? '');
  const nativeOnly = !isHall && button.dataset.fullscreenFallback === 'hide';
  const hasIcon = !!button.querySelector('.mi, [data-fullscreen-icon]');
  /** The page fills its window, or the hall shows its expanded view. */
  let filled = isHall ? root.dataset.fullscreenView === 'expanded' : !nativeOnly && root.classList.contains('room-full');
  let standsIn = false;
  /** Counts presses and changes, so that a late step of an earlier press sees that it was overtaken. */
  let turn = 0;
  if (nativeOnly) button.hidden = false;

  const label = (native: boolean): string => {
    if (native || (filled && !isHall)) return 'Leave full screen';
    if (isHall) return filled ? 'Restore view' : 'Expand view';
    return 'Full screen';
  };
  const showView = (view: string): void => {
    if (root.dataset.fullscreenView === view) return;
    dispatchEvent(new Event('zunt-fullscreen-viewwillchange'));
    root.dataset.fullscreenView = view;
    dispatchEvent(new Event('zunt-fullscreen-viewchange'));
  };
  const sayWhetherPossible = (): void => button.setAttribute('aria-disabled', String(nativeOnly && !isNative() && !wayIn()));
  const show = (): void => {
    const native = isNative();
    const full = native || filled;
    root.classList.toggle('room-full', full);
    root.classList.toggle('zunt-fullscreen-fallback', standsIn && !native);
    if (isHall) showView(full ? 'expanded' : 'restored');
    sayWhetherPossible();
    button.ariaPressed = String(full);
    button.ariaLabel = label(native);
    button.title = label(native);
    if (!hasIcon) button.textContent = full ? '⤡' : '⤢';
  };
  const endFill = (): void => {
    filled = false;
    standsIn = false;
    show();
  };

  async function pressed(): Promise<void> {
    const mine = ++turn;
    show();
    if (isNative()) {
      leave();
      return;
    }
    if (filled) {
      endFill();
      return;
    }
    const enter = wayIn();
    if (!enter && nativeOnly) return;
    if (enter) {
      const asked = performance.now();
      await enter().catch(() => {});
      // What comes within this time leaves the page as it is.
      await new Promise((resolve) => setTimeout(resolve, ANSWER - (performance.now() - asked)));
    }
    if (mine !== turn) return;
    if (!isNative() && !nativeOnly) {
      filled = true;
      standsIn = !isHall;
    }
    show();
  }

  button.addEventListener('click', () => void pressed());
  for (const change of CHANGES) {
    document.addEventListener(change, () => {
      turn += 1;
      show();
    });
  }
  document.addEventListener('keydown', ({ key }) => key === 'Escape' && filled && endFill());
  button.addEventListener('focus', show);
  addEventListener('focus', show);
  addEventListener('pageshow', show);
  if (filled || isNative()) show();
  else sayWhetherPossible();
}

/** How this browser gives the whole screen; undefined when it does not. */
function wayIn(): (() => Promise<void>) | undefined {
  if (root.requestFullscreen) {
    const inApp = !!(window.zuntNativeDesktop?.() ?? window.zuntDesktop);
    return () => root.requestFullscreen(inApp ? undefined : { navigationUI: 'hide' });
  }
  const old = (root as OldElement).webkitRequestFullscreen;
  return old && (async () => old.call(root));
}

function leave(): void {
  if (document.exitFullscreen) void document.exitFullscreen().catch(() => {});
  else (document as OldDocument).webkitExitFullscreen?.();
}
