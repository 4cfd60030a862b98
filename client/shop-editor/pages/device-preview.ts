// The shop page itself, in a frame of a phone's or a tablet's own size.
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import type {} from '#windows/bridges.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { DEVICES, deviceName, staysInFrame, turned } from '../rules/framed.ts';
import { isSettled, saved } from '../saving/saving.ts';
import { shopAddress, state } from '../working-record.ts';

const EDGE = 24;

let device: keyof typeof DEVICES | '' = '';
let isUpright = true;

/** The open page as a window shows it, with the draft for its seller. */
export const previewAddress = (): string => `${shopAddress(state.pageSlug)}?preview=draft`;

const frame = (): HTMLIFrameElement => $('#peDeviceFrame');

function fitDevice(): void {
  if (!device) return;
  const shown = turned(DEVICES[device], isUpright);
  $('#peDeviceName').textContent = deviceName(shown);
  const area = $('#peDeviceScreen');
  const { style } = frame();
  style.width = `${shown.width}px`;
  style.height = `${shown.height}px`;
  style.scale = String(Math.min(1, (area.clientWidth - EDGE) / shown.width, (area.clientHeight - EDGE) / shown.height));
}

function follow(event: MouseEvent): void {
  const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[href]');
  if (!link || event.defaultPrevented || (link.target && link.target !== '_self') || link.hasAttribute('download')) return;
  const address = new URL(link.href);
  const here = link.ownerDocument.location;
  const isSamePage = address.origin === here.origin && address.pathname === here.pathname && address.search === here.search;
  if (!/^https?:$/.test(address.protocol) || isSamePage) return;
  event.preventDefault();
  if (address.origin !== location.origin) window.open(address, '_blank', 'noopener,noreferrer');
  else if (staysInFrame(address.pathname)) {
    address.searchParams.set('window', '1');
    here.assign(address);
  } else window.zuntDesktopWindow?.(address.href, { name: 'shop-preview-link', title: config.seller.name, width: 1300, height: 900 });
}

/** From the first moment of each page on: its pictures may take long. To listen twice is to listen once. */
function followInFrame(shown: HTMLIFrameElement): void {
  const following = setInterval(() => {
    // Another site's page cannot be reached, and keeps its links.
    if (!shown.isConnected) return clearInterval(following);
    shown.contentDocument?.addEventListener('click', follow);
    // After whatever in the page has a use for the key.
    if (shown.contentDocument) shown.contentWindow!.addEventListener('keydown', leave);
  }, 100);
}

function leave(press: KeyboardEvent): void {
  if (press.key !== 'Escape' || press.defaultPrevented || !device) return;
  press.preventDefault();
  closeDevice();
}
const previewStep = stepWhileOpen(closeDevice);

async function showDevice(wanted: keyof typeof DEVICES): Promise<void> {
  const saving = isSettled() ? undefined : saved();
  device = wanted;
  isUpright = true;
  $('#pe').inert = true;
  $('#peDevice').hidden = false;
  previewStep(true);
  fitDevice();
  const shown = frame();
  followInFrame(shown);
  const address = `${previewAddress()}&window=1`;
  shown.src = address;
  // Not at the button: whoever reads on by the space bar would close it.
  shown.focus();
  if ((await saving) && device === wanted && shown === frame()) shown.src = address;
}

function closeDevice(): void {
  previewStep(false);
  const opener = device && $('#pePreview');
  device = '';
  $('#peDevice').hidden = true;
  $('#pe').inert = false;
  // What plays in it ends with it.
  const empty = frame().cloneNode() as HTMLIFrameElement;
  empty.removeAttribute('src');
  empty.removeAttribute('style');
  frame().replaceWith(empty);
  if (opener) opener.focus();
}

export function bindDevicePreview(): void {
  for (const button of $('#pe').querySelectorAll<HTMLElement>('[data-pe-device]'))
    button.addEventListener('click', () => void showDevice(button.dataset.peDevice as keyof typeof DEVICES));
  $('#peDeviceTurn').addEventListener('click', () => {
    isUpright = !isUpright;
    fitDevice();
  });
  $('#peDeviceClose').addEventListener('click', closeDevice);
  document.addEventListener('keydown', leave);
  window.addEventListener('resize', fitDevice);
}
