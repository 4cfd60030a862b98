// A member's account in digital assets: how it is loaded, and the windows and small parts that its screens share.
import { openFloatingPopup } from '#page/own-windows/outside.ts';
import { avatarTone } from '#page/rules/initials.ts';
import { AGAIN_AFTER } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { typePoints } from '#ui/type-points.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { showBeside } from '#windows/keyboard/writing-on.ts';
import { bank, render } from '../page.ts';
import type { CryptoAccountState, ReceivingAddress, StaffAccounts } from '../rules/crypto-records.ts';
import { xchgCall } from '../securities/exchange.ts';
import { say } from '../status-line.ts';

const CRYPTO = '/marketplace/api/xchg/me/crypto';
const STAFF_CRYPTO = '/admin/api/xchg/crypto';

/** Whose account staff have open. */
export let cxOwner = '';
/**
 * Asks the account that is shown: the member's own, or the one that staff have open. Whatever is written here is the same when it is sent
 * twice, for a quote leaves once: it is sent again where its answer was lost.
 */
export function cryptoCall<Answer>(path: string, body?: object, owner = cxOwner): Promise<Answer> {
  const whose = new URLSearchParams({ owner });
  const address = bank.back ? `${STAFF_CRYPTO}/${path}${path.includes('?') ? '&' : '?'}${whose}` : `${CRYPTO}/${path}`;
  const sent = body && bank.back ? { ...body, owner } : body;
  const call = (): Promise<Answer> => xchgCall<Answer>(address, sent, !!body);
  return body ? retry(call, { waits: AGAIN_AFTER }) : call();
}

export let cxState: CryptoAccountState | undefined;
/** For staff: whom they can choose, and whom they have chosen. */
export let cxAccounts: StaffAccounts | undefined;
/** Why the last load failed, until the next one. */
export let cxError = '';
let cxLoading: string | undefined;

const reads = newest();
/** `isChanged` where a load that is under way would show what was there before. */
export async function cxLoad(isChanged = false): Promise<void> {
  const owner = cxOwner;
  if (cxLoading === owner && !isChanged) return;
  const wanted = reads();
  cxLoading = owner;
  cxError = '';
  try {
    if (bank.back) {
      const accounts = await cryptoCall<StaffAccounts>('accounts');
      if (!wanted()) return;
      cxAccounts = accounts;
      cxState = accounts.selected;
    } else {
      const state = await cryptoCall<CryptoAccountState>('account');
      if (!wanted()) return;
      cxState = state;
    }
  } catch (failure) {
    if (!wanted()) return;
    cxError = (failure as Error).message;
  }
  cxLoading = undefined;
  if (bank.tile === 'crypto') render();
}

/** Staff open another account. What is open of the last one is closed, so that nothing is sent from the wrong one. */
export function cxChooseOwner(owner: string): void {
  cxReceiveRequest += 1;
  say();
  cxOwner = owner;
  cxState = undefined;
  for (const close of [...openWindows]) close();
  void cxLoad();
  render();
}

/** Opens a page of the site beside the bank. */
export function cxOpenPage(address: string, name: string, title: string): void {
  const size = { width: 1200, height: 820 };
  if (window.zuntDesktopWindow) void window.zuntDesktopWindow(address, { name, title, ...size });
  else openFloatingPopup(address, name, size.width, size.height);
}

/** The exchange's page for an asset. */
export const cxTrade = (symbol: string, side: string): void =>
  cxOpenPage(`/exchange/market${symbol && `?${new URLSearchParams({ symbol })}`}`, 'crypto-trading', `Digital assets · ${side}`);

/** False where the clipboard is closed to the page. */
export const copyText = (text: string): Promise<boolean> =>
  Promise.resolve(navigator.clipboard?.writeText(text)).then(
    () => !!navigator.clipboard,
    () => false,
  );

export const amountText = (value: number | string | undefined): string =>
  value === undefined || value === '' ? '—' : Number(value).toLocaleString('en-US', { maximumFractionDigits: 8 });
export function timeText(at: string | undefined): string {
  const time = new Date(at ?? '');
  return Number.isNaN(time.getTime())
    ? '—'
    : time.toLocaleString(undefined, { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' });
}

export const cxAssetIcon = (symbol: string): HTMLElement =>
  h(
    'span',
    { class: 'avatar cx-icon', role: 'img', 'aria-label': symbol || '?', 'data-tone': avatarTone(symbol || '?') },
    (symbol || '?').slice(0, 2),
  );

const MARGIN = 12;
const openWindows = new Set<() => void>();

/** Shows something over the page, which can be used on; gives what closes it. */
export function cxWindow(
  title: string,
  content: HTMLElement,
  { isWide = false, onClose }: { isWide?: boolean; onClose?(): void } = {},
): () => void {
  const close = (): void => {
    if (!dialog.isConnected) return;
    dialog.close();
    dialog.remove();
    openWindows.delete(close);
    document.removeEventListener('keydown', leave);
    forget();
    onClose?.();
  };
  const bar = h(
    'header',
    { class: 'cx-window-bar' },
    h('h3', {}, title),
    h('button', { class: 'icon-button', type: 'button', 'aria-label': `Close ${title}`, onclick: close }, icon('i-x')),
  );
  const dialog = h(
    'dialog',
    { class: isWide ? 'panel cx-window is-wide' : 'panel cx-window', 'aria-label': title, tabindex: -1 },
    bar,
    h('div', { class: 'cx-window-body' }, content),
  );
  // A button that has just been disabled leaves the focus with nobody: the key then means the window that came last.
  const leave = (press: KeyboardEvent): void => {
    if (press.key !== 'Escape' || press.defaultPrevented) return;
    const focused = document.activeElement;
    if (!dialog.contains(focused) && (focused !== document.body || [...openWindows].at(-1) !== close)) return;
    press.preventDefault();
    close();
  };
  document.addEventListener('keydown', leave);
  bar.addEventListener('pointerdown', (press) => {
    if (press.button !== 0 || (press.target as Element).closest('button')) return;
    const { left, top, width } = dialog.getBoundingClientRect();
    const [x, y] = [press.clientX - left, press.clientY - top];
    bar.setPointerCapture(press.pointerId);
    const move = (moved: PointerEvent): void => {
      const within = (value: number, least: number, most: number): string => `${Math.max(least, Math.min(value, most))}px`;
      Object.assign(dialog.style, {
        left: within(moved.clientX - x, 0, innerWidth - width),
        top: within(moved.clientY - y, highest, innerHeight - 48),
        right: 'auto',
        margin: '0',
      });
    };
    bar.addEventListener('pointermove', move);
    bar.addEventListener('lostpointercapture', () => bar.removeEventListener('pointermove', move), { once: true });
  });
  typePoints(dialog);
  document.body.append(dialog);
  openWindows.add(close);
  if (showBeside(dialog)) {
    // Else the keyboard would begin at the ×, which the next Enter presses.
    const field = matchMedia('(pointer: fine)').matches && dialog.querySelector('input');
    (field || dialog).focus({ preventScroll: true });
  }
  window.zuntWindowFrame?.attach(dialog);
  const forget = letBackUndo(close);
  const highest = dialog.offsetTop;
  dialog.style.top = `${Math.max(highest, (innerHeight - dialog.offsetHeight) / 2)}px`;
  // What comes in later makes it longer: its end stays within the page.
  new ResizeObserver(() => {
    const lowest = Math.max(highest, innerHeight - dialog.offsetHeight - MARGIN);
    if (dialog.getBoundingClientRect().top > lowest) dialog.style.top = `${lowest}px`;
  }).observe(dialog);
  return close;
}

let cxQrClose: (() => void) | undefined;
let cxReceiveRequest = 0;

function cxQrDialog({ network, address, qr, payload }: ReceivingAddress): void {
  cxQrClose?.();
  const state = h('p', { class: 'quiet', role: 'status' });
  const copy = async (text: string, what: string): Promise<void> => {
    state.textContent = (await copyText(text)) ? `${what} copied.` : `Select and copy the ${what.toLowerCase()}`;
  };
  const share = async (): Promise<void> => {
    const text = [`${network} receiving address`, address, payload ?? address].join('\n');
    if (!navigator.share) return copy(text, 'Receiving details');
    try {
      await navigator.share({ title: `Receive on ${network}`, text });
    } catch (failure) {
      if ((failure as Error).name !== 'AbortError') state.textContent = 'Sharing failed';
    }
  };
  const content = h(
    'div',
    { class: 'cx-qr' },
    h('img', { src: qr, width: 240, height: 240, alt: `${network} account deposit address QR` }),
    h('p', {}, 'Only what is sent over the ', h('strong', {}, network), ' network arrives at this address.'),
    h('code', {}, address),
    h(
      'div',
      { class: 'sec-sides' },
      h('button', { class: 'button primary', type: 'button', onclick: () => void copy(address, 'Wallet address') }, icon('i-copy'), 'Copy'),
      h('button', { class: 'button', type: 'button', onclick: () => void share() }, icon('i-share-2'), 'Share'),
    ),
    state,
  );
  cxQrClose = cxWindow(`Receive · ${network}`, content);
}

/** Shows where the member receives on a network; the address is made when there is none yet. */
export async function cxReceiveAddress(network: string): Promise<void> {
  if (!network) {
    say('Select a receiving network', true);
    return;
  }
  cxReceiveRequest += 1;
  const request = cxReceiveRequest;
  const state = cxState;
  const known = state?.bindings.some((binding) => binding.network === network);
  say('Loading…');
  try {
    const answer = known
      ? await cryptoCall<ReceivingAddress>(`wallet-qr?${new URLSearchParams({ network })}`)
      : await cryptoCall<ReceivingAddress>('wallet-address', { network });
    if (!known) state?.bindings.push({ network, address: answer.address });
    if (request !== cxReceiveRequest) return;
    say();
    cxQrDialog(answer);
  } catch (failure) {
    if (request === cxReceiveRequest) say((failure as Error).message, true);
  }
}
