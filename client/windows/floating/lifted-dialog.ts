// A dialog of a page in a panel would be cut off at the panel's edge. It is lifted into the outermost page of this site, with its
// sheets, its colours and its icons, and goes back when it closes.
import { outermostPage } from '../frames.ts';
import { inUse, pageInUse } from '../keyboard/keyboard.ts';
import { bringPicturesAgain } from '../lost/lost-pictures.ts';

/** Above everything that the outer page shows. */
const LIFTED_LEVEL = 2147483500;
/** A sign-in lies over these, too. */
export const SIGN_IN_LEVEL = LIFTED_LEVEL + 100;
const LONGEST_WAIT = 500;

/** Told by a lifted dialog once its sheets are on, and with them its size. */
export const DRESSED = 'zunt:dressed';

/** The dialogs of this page that stand in an outer one now, each with the root it lives in meanwhile. */
export const deskDialogRoots = new Map<Element, ShadowRoot>();

export function mountDialog(dialog: HTMLDialogElement, roots: Map<Element, ShadowRoot>): void {
  const owner = outermostPage();
  if (owner === window || roots.has(dialog)) return;
  const host = owner.document.createElement('div');
  host.style.cssText = `position:fixed;inset:0;z-index:${LIFTED_LEVEL};pointer-events:none`;
  wearLookOfPage(host);
  const root = host.attachShadow({ mode: 'open' });
  bringPicturesAgain(root);
  const sheets = copySheets();
  // A picture's symbols are looked for in the tree in which it stands.
  const symbols = document.querySelector('#iconSymbols')?.cloneNode(true);
  if (symbols) root.append(symbols);
  root.append(...sheets);
  whenLoaded(host, sheets, () => dialog.dispatchEvent(new Event(DRESSED)));

  const place = document.createComment(dialog.id);
  const focused = document.activeElement;
  const { pointerEvents } = dialog.style;
  dialog.before(place);
  owner.document.body.append(host);
  root.append(dialog);
  dialog.style.pointerEvents = 'auto';
  roots.set(dialog, root);

  const lifted = new AbortController();
  const { signal } = lifted;
  const giveBack = (): void => {
    lifted.abort();
    roots.delete(dialog);
    // One that was made for a single use is gone by now.
    if (dialog.isConnected) place.replaceWith(dialog);
    else place.remove();
    dialog.style.pointerEvents = pointerEvents;
    const now = inUse();
    host.remove();
    // It may close by a late answer, while its person writes elsewhere or is in a call.
    const isLost = now ? now === dialog || !now.isConnected : [window, owner].includes(pageInUse());
    if (!isLost) return;
    if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true });
    // A menu's entry has gone with its menu: its page knows where to write on.
    if (!document.hasFocus()) window.focus();
  };
  dialog.addEventListener('keydown', (event) => closeOnEscape(dialog, event), { signal });
  // Closed and opened again in one turn, it stays.
  dialog.addEventListener('close', () => dialog.open || giveBack(), { signal });
  addEventListener('pagehide', giveBack, { signal });
}

/** Brings a lifted dialog in front of the others. The pages of several panels lift theirs into the same page. */
export function raiseLifted(dialog: Element): void {
  const host = deskDialogRoots.get(dialog)?.host as HTMLElement | undefined;
  if (!host) return;
  const level = ({ style }: HTMLElement): number => Number(style.zIndex);
  const others = ([...host.parentElement!.children] as HTMLElement[]).filter(
    (other) => other !== host && level(other) >= LIFTED_LEVEL && level(other) < SIGN_IN_LEVEL,
  );
  others.sort((one, other) => level(one) - level(other));
  for (const [place, each] of [...others, host].entries()) each.style.zIndex = String(LIFTED_LEVEL + place);
}

/** Where dialogs of this page were lifted, its sign-in would lie beneath them. */
export function liftSignIn(dialog: HTMLDialogElement): void {
  if (deskDialogRoots.size > 0) liftOverAll(dialog);
}

/** Over the other lifted dialogs and the desk, whatever is used. */
export function liftOverAll(dialog: HTMLDialogElement): void {
  mountDialog(dialog, deskDialogRoots);
  const host = deskDialogRoots.get(dialog)?.host as HTMLElement | undefined;
  if (host) host.style.zIndex = String(SIGN_IN_LEVEL);
}

/** The outer page must not take the key for one of its own windows. */
function closeOnEscape(dialog: HTMLDialogElement, event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  event.stopPropagation();
  if (dialog.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close();
}

function wearLookOfPage(host: HTMLElement): void {
  const look = getComputedStyle(document.body);
  host.style.font = look.font;
  for (const name of look) if (name.startsWith('--')) host.style.setProperty(name, look.getPropertyValue(name));
}

function copySheets(): (HTMLLinkElement | HTMLStyleElement)[] {
  return [...document.querySelectorAll<HTMLLinkElement | HTMLStyleElement>('link[rel~="stylesheet"], style')].map((sheet) => {
    const copy = sheet.cloneNode(true) as typeof sheet;
    if (sheet instanceof HTMLLinkElement) (copy as HTMLLinkElement).href = sheet.href;
    copy.nonce = sheet.nonce;
    return copy;
  });
}

/** The browser has the sheets already, but it puts them on a moment later. Nothing is seen until then. */
function whenLoaded(host: HTMLElement, sheets: HTMLElement[], tell: () => void): void {
  const awaited = new Set(sheets.filter(({ localName }) => localName === 'link'));
  const show = (): void => {
    host.style.opacity = '';
  };
  const arrived = ({ currentTarget }: Event): void => {
    if (!awaited.delete(currentTarget as HTMLElement) || awaited.size > 0) return;
    tell();
    show();
  };
  for (const sheet of awaited) for (const end of ['load', 'error']) sheet.addEventListener(end, arrived);
  if (awaited.size > 0) host.style.opacity = '0';
  setTimeout(show, LONGEST_WAIT);
}
