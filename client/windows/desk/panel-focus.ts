// Where the keyboard goes on as panels open, come forward and close. Whoever writes keeps it.
import type { Panel, PanelOptions } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { goBackFrom } from '../keyboard/keep-focus.ts';
import { activeIn, fieldInUse, focused, holdsKeyboard, isWrittenIn } from '../keyboard/keyboard.ts';
import { holdWordsFor } from '../keyboard/typed-ahead.ts';
import { pressedFrom, writesOn } from '../keyboard/writing-on.ts';
import { desk, frameOf, levelOf, onPhone, openPanels } from './state.ts';

interface Call {
  /** What had the focus, also in another panel's page. */
  from?: HTMLElement;
  /** How high the panel lay. */
  level: number;
}
/** From where a panel was called, the newest last: that may go before the panel does. */
const calls = new WeakMap<Panel, Call[]>();
/** What had the focus in a panel's page when somebody went elsewhere. Chromium takes it from a page that is left. */
const leftFields = new WeakMap<Panel, HTMLElement | undefined>();

const isThere = ({ from }: Call): boolean => from?.checkVisibility() !== false;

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
  const others = openPanels().filter((other) => other !== panel && levelOf(other) > level);
  return others.sort((one, other) => levelOf(other) - levelOf(one))[0];
}

/** Leads on from a panel that is about to go. */
export function giveFocusBack(panel: Panel): void {
  if (!panel.contains(activeIn(document))) return;
  const call = calls.get(panel)?.findLast(isThere);
  const next = usedSince(call, panel);
  if (next) enter(next);
  else if (call?.from) call.from.focus({ preventScroll: true });
  else goBackFrom(panel);
}
