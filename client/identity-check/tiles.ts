// What a member has sent, each file to be looked at large and never to be saved.
import { toast } from '#page/drawing/toast.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { KYC_STEP_NAMES, type KycStatus } from './rules/kyc-status.ts';
import { fileAddress, type SentItem, sentItems } from './rules/sent-items.ts';

/** The way to an account at the bank, which a phone can read from the screen. */
const REGISTRATION = 'registration';

let items: readonly SentItem[] = [];

export function renderSent(status: KycStatus): void {
  items = sentItems(status, KYC_STEP_NAMES);
  $('#kycSent').hidden = false;
  drawList($('#kycThumbs'), [...items.filter(({ more }) => !more), REGISTRATION] as const, {
    key: (item) => (item === REGISTRATION ? item : `${item.kind}-${item.ravav}`),
    mark: (item) => JSON.stringify(item),
    draw: (item) => (item === REGISTRATION ? registrationTile() : tile(item)),
  });
}

function tile(item: SentItem): HTMLElement {
  const frame = h('span', { class: 'frame' });
  const picture = h('img', { src: fileAddress(item, 'thumb'), alt: '', loading: 'lazy', decoding: 'async' });
  frame.append(orStandIn(picture, icon(item.pdf ? 'i-file-text' : 'i-image')));
  return h(
    'button',
    { class: 'kyc-thumb', type: 'button', 'data-kyc-thumb': `${item.kind}-${item.ravav}`, onclick: () => void show(item) },
    frame,
    h('strong', {}, item.title),
    h('small', {}, item.detail),
  );
}

const registrationTile = (): HTMLElement =>
  h(
    'a',
    { class: 'kyc-thumb', href: '/register/dezezir', target: '_top', rel: 'noreferrer' },
    h('span', { class: 'frame' }, orStandIn(h('img', { src: '/register/dezezir.png', alt: '', loading: 'lazy' }), icon('i-image'))),
    h('strong', {}, 'Registration QR'),
    h('small', {}, 'Scan to register with DEZEZir'),
  );

const whole = (item: SentItem): string => new URL(fileAddress(item, 'file'), location.href).href;

async function show(item: SentItem): Promise<void> {
  const pdfWindow = await pdfWindowReady().catch(() => undefined);
  if (!pdfWindow) return toast('The window could not open', 'error');
  if (item.pdf) {
    await pdfWindow.open({ url: whole(item), title: item.title, downloadable: false });
    return;
  }
  const pictures = items.filter(({ pdf }) => !pdf);
  const place = pictures.findIndex(({ kind, ravav }) => kind === item.kind && ravav === item.ravav);
  pdfWindow.picture({ pictures: pictures.map(whole), ravav: place, titles: pictures.map(({ title }) => title) });
}
