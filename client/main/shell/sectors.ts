import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { $ } from '../dom.ts';

type Sector = readonly [name: string, category: string, symbol: IconName];

const SECTORS: readonly Sector[] = [
  ['Corporate Management', 'Board & executive control', 'i-grid'],
  ['Banking & Capital Markets', 'Treasury & securities', 'i-domain'],
  ['BRONTAVEL Legal', 'Legal & corporate services', 'i-file'],
  ['Information Technology', 'Digital infrastructure', 'i-settings'],
  ['Engineering', 'Systems & construction', 'i-compose'],
  ['Power Technologies', 'Energy systems', 'i-spark'],
  ['Robotic Manufacturing', 'Automation & production', 'i-grid'],
  ['Maritime', 'Ports & sea services', 'i-send'],
  ['Transportation', 'Rail, road & logistics', 'i-forward'],
  ['Aeronautics', 'Aviation systems', 'i-send'],
  ['Space Systems', 'Orbital technologies', 'i-spark'],
  ['Graphene & Materials', 'Advanced feedstock', 'i-grid'],
  ['Industrial Machinery', 'Plant & equipment', 'i-settings'],
  ['Food Technologies', 'Industrial food systems', 'i-domain'],
  ['Marketing & Media', 'Communications', 'i-chat'],
  ['Fashion', 'Design & production', 'i-compose'],
  ['Medical & Healthcare', 'Health technologies', 'i-shield'],
];
const ACTIONS = ['Correspondence', 'Project documents', 'Approvals', 'Sector intelligence'];

export function renderSectors(): void {
  $('#sectorGrid').append(...SECTORS.map(sectorTile));
}

function sectorTile(sector: Sector): HTMLButtonElement {
  const [name, category, symbol] = sector;
  const tile = h(
    'button',
    { class: 'sector-tile', type: 'button', onclick: () => selectSector(tile, sector) },
    h('span', { class: 'sector-icon' }, icon(symbol)),
    h('strong', {}, name),
    h('small', {}, category),
  );
  return tile;
}

function selectSector(chosen: HTMLElement, [name, category, symbol]: Sector): void {
  for (const tile of $$('.sector-tile')) tile.classList.toggle('active', tile === chosen);
  const action = (label: string): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => toast(`${name}: ${label} selected`) }, label, icon('i-forward'));
  const detail = $('#sectorDetail');
  detail.replaceChildren(
    h('div', { class: 'sector-symbol' }, icon(symbol)),
    h('p', { class: 'eyebrow' }, category),
    h('h2', {}, name),
    h('p', {}, 'Open authorised project communications, controlled documents, approvals and Z.U.N.T sector intelligence.'),
    h('div', { class: 'sector-actions' }, ACTIONS.map(action)),
  );
  // On narrow screens it stands above the tiles.
  detail.scrollIntoView({ block: 'nearest' });
}
