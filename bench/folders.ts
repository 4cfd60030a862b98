// A folder of 10,000 items: its opening, and what a key in the search brings.
import { cloud } from '#files/folders/cloud.ts';
import { cloudItem } from '#files/folders/item.ts';
import { drawRows } from '#files/folders/rows.ts';
import type { Listed } from '#files/rules/cloud-entry.ts';
import { cloudSorted } from '#files/rules/cloud-order.ts';
import { h } from '#ui/h.ts';
import { type Comparison, middleOf } from './timing.ts';
import '#files/folders/folders.css';

const KINDS = ['Invoice', 'Letter', 'Minutes', 'Plan'];
const items: Listed[] = Array.from({ length: 10_000 }, (_, index) => {
  const name = `${KINDS[index % 4]} ${(index * 7919) % 10_000}.pdf`;
  return { kind: 'file', name, path: `Archive/${name}`, size: 1000 * index, modifiedAt: new Date(2e12 - index * 1e7).toISOString() };
});

function column(): HTMLElement {
  const place = h('div', { class: 'cloud-column', style: 'height:600px;width:290px' });
  document.body.replaceChildren(h('div', { class: 'cloud-items' }, place));
  return place;
}

function comparison(name: string, choose: () => readonly Listed[]): Comparison {
  cloud.profile = 'member';
  const ours = middleOf(() => {
    const place = column();
    drawRows(place, cloudSorted(choose(), 'name'), { label: 'Archive' });
    void place.scrollHeight;
  });
  const yardstick = middleOf(() => {
    const place = column();
    place.append(h('ul', {}, ...choose().map((entry) => cloudItem(entry, false))));
    void place.scrollHeight;
  }, 3);
  return { name, ours, yardstick, against: 'drawing every item, unsorted' };
}

export const folders = {
  folder: () => comparison('opening a folder of 10,000 items', () => items),
  folderSearch: () => comparison('a key in its search, 2,500 found', () => items.filter(({ name }) => name.startsWith('Inv'))),
};
