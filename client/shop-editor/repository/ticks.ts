// Ticks on the repository's pictures: into the viewer that is chosen on the page, else for moving pictures into a folder together.
import { h } from '#ui/h.ts';
import { config, LABEL } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { held, holding, type ShopBlock } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { say } from '../status.ts';
import { find, state } from '../working-record.ts';
import { moveToFolder, ownFolder } from './repository-calls.ts';

/** The viewer that is chosen on the page. */
function viewer(): ShopBlock | undefined {
  const block = find(state.selected);
  return block && holding(block) && !block.parked ? block : undefined;
}

export function tick(block: ShopBlock, path: string, isOn: boolean): void {
  if (block.type === 'picture') {
    if (isOn) block.src = path;
    else if (block.src === path) delete block.src;
  } else {
    const pictures = held(block);
    if (isOn && !pictures.includes(path) && pictures.length >= config.maxHeld) {
      say(`A viewer holds ${config.maxHeld} pictures`, true);
      markTicks();
      return;
    }
    if (!isOn) block.pictures = pictures.filter((one) => one !== path);
    else if (!pictures.includes(path)) block.pictures = [...pictures, path];
  }
  changed();
}

export function ticked(path: string, isOn: boolean): void {
  const chosen = viewer();
  if (chosen) {
    tick(chosen, path, isOn);
    return;
  }
  const others = state.ticked.filter((one) => one !== path);
  state.ticked = isOn ? [...others, path] : others;
  markTicks();
}

export function markTicks(): void {
  const chosen = viewer();
  const shown = new Set(chosen ? held(chosen) : state.ticked);
  for (const tile of $('#pePictureGrid').querySelectorAll<HTMLElement>('[data-path]')) {
    const isTicked = shown.has(tile.dataset.path!);
    tile.querySelector('input')!.checked = isTicked;
    tile.classList.toggle('is-in', !!chosen && isTicked);
  }
  drawTicked();
}

function drawTicked(): void {
  if (state.repositoryKind === 'documents') return;
  const chosen = viewer();
  const bar = $('#peTicked');
  if (chosen) {
    bar.replaceChildren(`${held(chosen).length} in ${LABEL[chosen.type]}`);
    return;
  }
  if (state.ticked.length === 0) {
    bar.replaceChildren();
    return;
  }
  const untick = (): void => {
    state.ticked = [];
    markTicks();
  };
  const folders = state.folders.filter(({ id }) => ownFolder(id)).map(({ id, name }) => h('option', { value: `to ${id}` }, name));
  const target = h(
    'select',
    { class: 'plain-select', 'aria-label': 'Move to folder' },
    h('option', { value: '' }, 'Move to folder'),
    h('option', { value: 'to ' }, 'No folder'),
    folders,
  );
  target.addEventListener('change', async () => {
    if (!target.value) return;
    const moved = state.ticked;
    // What was ticked meanwhile stays so.
    if (await moveToFolder(moved, target.value.slice(3))) state.ticked = state.ticked.filter((path) => !moved.includes(path));
    markTicks();
  });
  bar.replaceChildren(
    h('span', {}, `${state.ticked.length} selected`),
    h('button', { class: 'text-button', type: 'button', title: 'Untick all', 'aria-label': 'Untick all', onclick: untick }, 'Untick'),
    target,
  );
}

export function bindTicks(): void {
  Object.assign(hub, { markTicks, tick });
}
