// Items dragged within the window move; files dragged in from the computer go up.
import { droppedFiles } from '#page/files/dropped-files.ts';
import { $ } from '../dom.ts';
import { isWithin, type Listed, parentOf } from '../rules/cloud-entry.ts';
import { moveCloudItem } from './actions.ts';
import { cloud, shownVisit } from './cloud.ts';
import { entryOf } from './item.ts';
import { uploadCloudFiles } from './uploads.ts';

const PATH = 'application/x-zuntcloud-path';

export function installCloudDragging(): void {
  const area = $('#cloudBrowser');
  let dragged: Listed | undefined;
  let over: Element | undefined;
  const mark = (element?: Element): void => {
    if (over === element) return;
    over?.classList.remove('is-drop-target');
    element?.classList.add('is-drop-target');
    over = element;
  };
  const targetOf = ({ target }: DragEvent): { element: Element; folder?: string } => {
    const element = (target as Element).closest<HTMLElement>('[data-folder]');
    if (element && area.contains(element)) return { element, folder: element.dataset.folder! };
    // What was found lies in many folders, and none of them is around it.
    if (dragged && (cloud.query || shownVisit().place !== 'browse')) return { element: area };
    // An item stays where it lies, also while another folder is on its way.
    return { element: area, folder: dragged && cloud.listing ? cloud.listing.path : cloud.path };
  };
  const takes = (event: DragEvent, folder: string | undefined): 'move' | 'copy' | undefined => {
    const { types } = event.dataTransfer!;
    if (folder === undefined) return undefined;
    if (dragged && types.includes(PATH)) {
      return folder !== parentOf(dragged.path) && !(dragged.kind === 'folder' && isWithin(folder, dragged.path)) ? 'move' : undefined;
    }
    return types.includes('Files') && !types.includes(PATH) ? 'copy' : undefined;
  };

  area.addEventListener('dragstart', (event) => {
    const item = (event.target as Element).closest?.<HTMLElement>('.cloud-item');
    if (!item?.draggable || !event.dataTransfer) return;
    dragged = entryOf(item);
    event.dataTransfer.setData(PATH, dragged.path);
    event.dataTransfer.setData('text/plain', dragged.name);
    event.dataTransfer.effectAllowed = 'move';
    item.classList.add('is-dragging');
  });
  area.addEventListener('dragend', () => {
    area.querySelector('.is-dragging')?.classList.remove('is-dragging');
    dragged = undefined;
    mark();
  });
  area.addEventListener('dragover', (event) => {
    const { element, folder } = targetOf(event);
    const effect = takes(event, folder);
    mark(effect && element);
    if (!effect) return;
    event.preventDefault();
    event.dataTransfer!.dropEffect = effect;
  });
  area.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!area.contains(relatedTarget as Node | null)) mark();
  });
  area.addEventListener('drop', (event) => {
    mark();
    const { folder } = targetOf(event);
    const effect = takes(event, folder);
    if (!effect || folder === undefined) return;
    event.preventDefault();
    if (effect === 'move') void moveCloudItem(dragged!, folder);
    else void uploadCloudFiles(droppedFiles(event.dataTransfer!), folder);
  });
}
