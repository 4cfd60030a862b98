// How a panel closes and steps back. Its page has the first word.
import { letBackUndo } from '../back-steps.ts';
import type { CloseGuard, Panel, PanelOptions } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { goBackFrom } from '../keep-focus.ts';
import { activeIn, fieldInUse, focused, holdsKeyboard, isWrittenIn } from '../keyboard.ts';
import { holdWordsFor } from '../typed-ahead.ts';
import { pressedFrom, writesOn } from '../writing-on.ts';
import { docked } from './placing.ts';
import { desk, frameOf, isClosing, onPhone, panels } from './state.ts';

const BACK_ANSWER = 700;
const LAST_SAVE = 1500;
const LONGEST_RETURN = 10_000;

interface Call {
  /** What had the focus, also in another panel's page. */
  from?: HTMLElement;
  /** How high the panel lay. */
  level: number;
}
/** From where a panel was called, the newest last: that may go before the panel does. */
const calls = new WeakMap<Panel, Call[]>();
const isThere = ({ from }: Call): boolean => from?.checkVisibility() !== false;
const levelOf = ({ style }: Panel): number => Number(style.zIndex);

function noteCall(panel: Panel, from?: HTMLElement): void {
  const before = calls.get(panel)?.filter((call) => call.from !== from && isThere(call)) ?? [];
  calls.set(panel, [...before, { from, level: levelOf(panel) }]);
}

/** Whoever looks something up while they write in another panel, or in the chats beside, goes on there, and not on the button pressed for it. */
function leftWriting(): HTMLElement | undefined {
  const field = pressedFrom();
  const isByKeys = focused()?.matches(':focus-visible');
  return field && !isByKeys && !onPhone() && field.ownerDocument !== document ? field : undefined;
}

/** Lets the keyboard go on in a panel: in its page, once that is there. */
export function takeFocus(panel: Panel, { byItself = false }: Pick<PanelOptions, 'byItself'> = {}): void {
  const active = activeIn(document);
  if (!panel.contains(active)) {
    const from = (!byItself && leftWriting()) || (active !== document.body && focused());
    noteCall(panel, from || undefined);
  }
  if (byItself ? fieldInUse() : writesOn()) return;
  if (!byItself && isLoading(panel)) holdWordsFor(panel);
  enter(panel);
}

/** Whoever presses into a panel while they write elsewhere, such as in the chats, goes on there once it closes. */
export function noteWayBack(panel: Panel): void {
  const field = fieldInUse();
  if (field && field.ownerDocument !== document && !onPhone() && !holdsKeyboard(panel)) noteCall(panel, field);
}

/** Whoever goes back to a panel by its head writes on there. The press may move the panel, and leads no keyboard to it. */
export function goOnIn(panel: Panel, { pointerType }: PointerEvent): void {
  // On a tablet this could bring the keyboard onto the screen.
  const mayEnter = pointerType !== 'touch' || !!fieldInUse();
  if (mayEnter && !holdsKeyboard(panel)) enter(panel);
}

const isLoading = (panel: Panel): boolean => panel.classList.contains('zunt-loading');

function enter(panel: Panel): void {
  if (isLoading(panel)) panel.focus({ preventScroll: true });
  // After `frame.focus()` Chromium's `activeElement` would go on naming this frame, and nobody could tell who writes in another panel while
  // the browser lies behind another app.
  else frameOf(panel).contentWindow!.focus();
  const field = leftFields.get(panel);
  // On a tablet this would bring the keyboard onto the screen.
  if (field?.checkVisibility() && isWrittenIn(field) && !matchMedia('(pointer: coarse)').matches) field.focus({ preventScroll: true });
}

/** What had the focus in a panel's page when somebody went elsewhere. Chromium takes it from a page that is left. */
const leftFields = new WeakMap<Panel, HTMLElement | undefined>();

/** Called for each page that the panel shows. */
export function noteLeftField(panel: Panel): void {
  const page = pageIn(frameOf(panel));
  let left: HTMLElement | undefined;
  page?.addEventListener(
    'blur',
    ({ target }) => {
      // The page is left in the same turn as its field. Firefox tells of its document between the two.
      if (target === page) leftFields.set(panel, left);
      else if (target !== page.document) left = target as HTMLElement;
      setTimeout(() => {
        left = undefined;
      });
    },
    { capture: true },
  );
}

/** Whoever has used another panel since they called this one goes on there, unless they have used a window of the page itself after it. */
function usedSince(call: Call | undefined, panel: Panel): Panel | undefined {
  const level = Math.max(call?.level ?? 0, desk.usedBefore);
  const others = panels().filter((other) => other !== panel && !isClosing(other) && levelOf(other) > level);
  return others.sort((one, other) => levelOf(other) - levelOf(one))[0];
}

function giveFocusBack(panel: Panel): void {
  if (!panel.contains(activeIn(document))) return;
  const call = calls.get(panel)?.findLast(isThere);
  const next = usedSince(call, panel);
  if (next) enter(next);
  else if (call?.from) call.from.focus({ preventScroll: true });
  else goBackFrom(panel);
}

const backSteps = new WeakMap<Panel, () => void>();

/** On a phone, where a panel is the screen, the device's Back closes it. */
export function closeByBack(panel: Panel): void {
  const undo = (): void => {
    closePanel(panel);
    // Its page may be saving.
    if (panel.isConnected && !isClosing(panel)) closeByBack(panel);
  };
  backSteps.set(panel, letBackUndo(undo, { frame: frameOf(panel) }));
}

export function removePanel(panel: Panel): void {
  backSteps.get(panel)?.();
  giveFocusBack(panel);
  panel.remove();
  docked();
}

/** Takes a panel out of sight while its page ends something, or brings it back. Its window can be opened anew meanwhile. */
export function setAside(panel: Panel, aside: boolean): void {
  if (aside === isClosing(panel)) return;
  panel.style.visibility = aside ? 'hidden' : '';
  if (aside) {
    backSteps.get(panel)?.();
    giveFocusBack(panel);
    panel.dataset.closing = '1';
  } else {
    delete panel.dataset.closing;
    closeByBack(panel);
  }
  docked();
}

export function closePanel(panel: Panel): void {
  const guard = () => pageIn(frameOf(panel))?.zuntWindowClose;
  const close = (): void => removePanel(panel);
  const asked = guard();
  if (asked) {
    // Who sends from a chat without a line may leave it: their message goes on, and the panel comes back only to say that it failed.
    if (panel.dataset.zuntChatWindow === '1' && asked.isBusyForLong?.()) endOutOfSight(panel, asked);
    else asked.request(close);
    return;
  }
  setAside(panel, true);
  tell(panel, 'close');
  setTimeout(() => {
    if (!panel.isConnected) return;
    const late = guard();
    if (!late) {
      close();
      return;
    }
    // The page was still loading when it was asked: now it decides for itself.
    setAside(panel, false);
    late.request(close);
  }, LAST_SAVE);
}

const LOOK_MS = 500;

function endOutOfSight(panel: Panel, page: CloseGuard): void {
  // Nobody reads or speaks there any more.
  pageIn(frameOf(panel))?.document.dispatchEvent(new Event('zunt:set-aside'));
  setAside(panel, true);
  const looking = setInterval(() => {
    if (panel.isConnected && page.isBusy?.()) return;
    clearInterval(looking);
    if (!panel.isConnected) return;
    if (page.hasFailed?.()) setAside(panel, false);
    else removePanel(panel);
  }, LOOK_MS);
}

/** The page before is on its way there: pressed again, Back leads no further. */
const returning = new WeakSet<Panel>();

export function stepBack(panel: Panel): void {
  if (returning.has(panel)) return;
  if (panel.loads > 1) {
    const frame = frameOf(panel);
    try {
      frame.contentWindow!.history.back();
      // The document before counts itself again when it loads.
      panel.loads -= 2;
      returning.add(panel);
      const arrived = (): unknown => returning.delete(panel);
      frame.addEventListener('load', arrived, { once: true });
      frame.contentWindow!.addEventListener('popstate', arrived, { once: true });
      // Another panel may have stepped back in its place.
      setTimeout(arrived, LONGEST_RETURN);
      return;
    } catch {
      // Another site's page keeps its history to itself.
    }
  }
  const asked = performance.now();
  panel.stepped = 0;
  tell(panel, 'back');
  setTimeout(() => {
    if (panel.stepped < asked && panel.isConnected && !isClosing(panel)) closePanel(panel);
  }, BACK_ANSWER);
}

function tell(panel: Panel, type: 'back' | 'close'): void {
  frameOf(panel).contentWindow?.postMessage({ source: 'zunt-room', type }, location.origin);
}
