// The strip of tools, and what each puts onto the page.

import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { newBlock as blockOf, TOOLS } from '../rules/new-block.ts';
import { type ShopBlock, walling } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { state, uid, view } from '../working-record.ts';
import { putOnScreen } from './arrangement.ts';
import { nodeOf } from './canvas.ts';
import { draggable } from './dragging.ts';

/** Makes a block of a tool, centred on a point of the page that is shown, of a picture or document where one is given. */
export function newBlock(tool: string, x: number, y: number, from = ''): ShopBlock | undefined {
  const { width } = view();
  const toComputer = config.width / width;
  const block = blockOf({
    id: uid(),
    tool,
    at: { x: x * toComputer, y: y * toComputer },
    from,
    blocks: state.page.blocks,
    firstProduct: state.repository[0]?.slug,
    config,
  });
  if (!block) return undefined;
  if (block.type === 'documents') state.repositoryKind = 'documents';
  putOnScreen(block, x, y);
  state.page.blocks.push(block);
  state.selected = block.id;
  changed();
  hub.drawRepository?.();
  if (walling(block)) void hub.hang?.(block);
  return block;
}

export function drawTools(): void {
  const tools = config.tools.map(([tool, label]) => {
    const sign = TOOLS.get(tool)?.icon;
    const entry = h(
      'div',
      { class: 'pe-tool', role: 'button', tabindex: 0 },
      sign && icon(sign),
      h('span', { class: tool === 'art' ? 'pe-tool-art sp-art-gold' : '' }, label),
    );
    draggable(entry, { make: (x, y) => void newBlock(tool, x, y) });
    // Whoever works by keyboard goes on at the new block: arrows move it, letters are written in it.
    entry.addEventListener('keydown', ({ key }) => {
      if (key === 'Enter' || key === ' ') nodeOf(state.selected)?.focus({ preventScroll: true });
    });
    return entry;
  });
  $('#peTools').replaceChildren(...tools);
}
