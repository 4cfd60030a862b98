// Blocks that were put aside: kept with the draft and never shown live, until they are dragged back onto the page.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { putOnScreen } from '../canvas/arrangement.ts';
import { draggable } from '../canvas/dragging.ts';
import { named } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { startAround, tidy } from '../rules/geometry.ts';
import { held, holding, type ShopBlock, topZ } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { find, product, state, view } from '../working-record.ts';

function nameOf(block: ShopBlock): string {
  const item = product(block.product);
  const more = item ? item.name : holding(block) ? String(held(block).length) : (block.text ?? '').slice(0, 30);
  return more ? `${named(block)} · ${more}` : named(block);
}

function putBack(id: string, x: number, y: number): void {
  const block = find(id);
  if (!block) return;
  const now = view();
  delete block.parked;
  block.z = topZ(state.page.blocks) + 1;
  if (now.screen) putOnScreen(block, x, y);
  else Object.assign(block, startAround(block, { x, y }, now.width));
  tidy(block, now);
  state.selected = id;
  changed();
}

function drawScratchpad(): void {
  const aside = state.page.blocks.filter(({ parked }) => parked);
  drawList($('#peScratch'), aside.length > 0 ? aside : [undefined], {
    key: (block) => block?.id ?? '',
    mark: (block) => (block ? nameOf(block) : ''),
    draw(block) {
      if (!block) return h('span', { class: 'quiet' }, 'Empty');
      const item = h('div', { class: 'chip', role: 'button', tabindex: 0, title: 'Place' }, nameOf(block));
      draggable(item, { make: (x, y) => putBack(block.id, x, y) });
      return item;
    },
  });
}

export function bindScratchpad(): void {
  hub.drawScratchpad = drawScratchpad;
}
