// The row of certificates at the top of the tabs: what administrators uploaded, the designs to choose from, and examples filled in.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { whenBack } from '../coming-back.ts';
import { page } from '../page.ts';
import { capitalOf, europe, ownedPart } from '../rules/numbers.ts';
import { designSide } from './designs.ts';
import { greenSides, ROW_SIZE, stockSides } from './sides.ts';

export const CERTIFICATE_TABS: readonly string[] = ['green', 'plc', 'reform'];
const FRESH_EVERY = 60_000;
const STEP = 0.8;
const YEAR_MS = 365 * 86_400_000;

const dayOf = (time: number): string => new Date(time).toISOString().slice(0, 10);

function exampleStockSides(): HTMLElement[] {
  const { demo, company } = page.config;
  const { data, holders } = demo.plc;
  const [first] = holders;
  const { shares = '0', nominal = '0', currency = '' } = data;
  const sector = company.isic.flatMap(({ divisions }) => divisions).find(({ code }) => code === data.isic);
  return stockSides(
    {
      name: data.issuer ?? '',
      legalForm: data.legalForm ?? '',
      jurisdiction: company.formation.zone.countryName,
      registerNumber: 'ENF-SBX-EXAMPLE',
      folio: 'CR-EXAMPLE',
      shares: europe(shares),
      nominal: `${currency} ${europe(nominal)}`,
      capital: `${currency} ${europe(capitalOf(shares, nominal))}`,
      isin: '',
      cusip: '',
      lei: '',
      sector: sector?.title ?? '',
      director: 'ADRIAN HOLT 01',
      secretary: 'INES FALK 07',
    },
    {
      serial: 'CR-EXAMPLE-01',
      holder: first?.name ?? '',
      shares: europe(first?.shares),
      ownership: ownedPart(first?.shares ?? '', shares).replace(' ', ''),
      issued: dayOf(Date.now()),
      qr: '',
    },
  );
}

const exampleGreenSides = (): HTMLElement[] => {
  const now = Date.now();
  return greenSides({
    ...page.config.demo.green,
    certificate: { number: 'QCH-EXAMPLE', issuedAt: dayOf(now), validUntil: dayOf(now + YEAR_MS), qr: '' },
  });
};

/** Always fetched anew: administrators can upload another one while the page is open. */
export const artworkUrl = (kind: string, width = ''): string =>
  `/exchange/register/certificate-artwork/${kind}.png?v=${Date.now()}${width && `&w=${width}`}`;
/** Sharp on any screen, so small as it stands in the row. */
const ROW_WIDTH = '480';

/** Artwork that was uploaded. What was not is no part of the row, and leaves its place to what it would replace. */
function uploadedSide(kind: string, label: string, replaces: readonly HTMLElement[]): HTMLElement {
  const picture = h('img', {
    class: 'xr-top-artwork',
    src: artworkUrl(kind, ROW_WIDTH),
    alt: `${label} · SAMPLE artwork`,
    width: 1414,
    height: 1000,
    'data-kind': kind,
    'data-width': ROW_WIDTH,
  });
  // What replaces nothing has its place from the start, so that the designs beside it stay where they are.
  const figure = h('figure', { hidden: replaces.length > 0 }, picture, h('figcaption', {}, label));
  const show = (isThere: boolean): void => {
    figure.hidden = !isThere;
    for (const side of replaces) side.hidden = isThere;
  };
  picture.addEventListener('load', () => show(true));
  picture.addEventListener('error', () => show(false));
  return figure;
}

const refreshArtwork = (): void => {
  if (document.hidden) return;
  for (const picture of document.querySelectorAll<HTMLImageElement>('img[data-kind]'))
    picture.src = artworkUrl(picture.dataset.kind!, picture.dataset.width);
};

export function keepArtworkFresh(): void {
  document.addEventListener('visibilitychange', refreshArtwork);
  whenBack(refreshArtwork);
  setInterval(refreshArtwork, FRESH_EVERY);
}

/** A certificate filled in, as the row shows it. */
const withCaption = (name: string, sides: HTMLElement[]): HTMLElement[] => {
  sides.forEach((side, index) => {
    side.querySelector<HTMLImageElement>('.cs-paper')!.sizes = ROW_SIZE;
    side.append(h('figcaption', {}, index ? `${name}, reverse` : name));
  });
  return sides;
};

function makeScroller(tab: string): HTMLElement {
  const designs = page.config.designs ?? [];
  const stock = withCaption('Stock certificate', exampleStockSides());
  const green = withCaption('Green certificate', exampleGreenSides());
  const uploaded = [uploadedSide('company', 'Corporate Register Certificate', [])];
  if (designs.length > 0) for (const side of stock) side.hidden = true;
  else uploaded.push(uploadedSide('stock', 'Stock Certificate', stock));
  const templates = [...uploaded, ...designs.map(designSide)];
  const track = h(
    'div',
    { class: 'xr-certificates-track' },
    ...(tab === 'green' ? [green, templates, stock] : [templates, stock, green]).flat(),
  );
  const arrow = (label: string, name: IconName, way: number): HTMLElement =>
    h(
      'button',
      {
        class: 'icon-button',
        type: 'button',
        'aria-label': label,
        title: label,
        'data-reads': '',
        onclick: () => track.scrollBy({ left: way * STEP * track.clientWidth, behavior: 'smooth' }),
      },
      icon(name),
    );
  return h(
    'section',
    { class: 'xr-certificate-row', 'data-key': 'certificate-row', 'aria-label': 'Certificate templates' },
    arrow('Back', 'i-chevron-left', -1),
    track,
    arrow('Next', 'i-chevron-right', 1),
  );
}

const made = new Map<string, HTMLElement>();

/** Made once for each tab, so that it keeps its place and its pictures. */
export function certificateScroller(tab: string): HTMLElement {
  if (!made.has(tab)) made.set(tab, makeScroller(tab));
  return made.get(tab)!;
}
