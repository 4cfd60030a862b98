// Files from the device go into the shop's repository, four at a time.

import { busyToTheEnd } from '#page/busy.ts';
import { fetchAsOwner } from '#page/page-owner.ts';
import { retry } from '#page/retry.ts';
import { newId } from '#page/rules/new-id.ts';
import { drawScaled, readPicture, sizeOf } from '#page/smaller-picture.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import type { ShopBlock } from '../rules/record.ts';
import {
  countText,
  endText,
  isDrawing,
  isLargePicture,
  isPictureFile,
  isPlainPicture,
  progressText,
  type UploadCount,
} from '../rules/uploads.ts';
import { changed, saved } from '../saving/saving.ts';
import { say } from '../status.ts';
import { here, state } from '../working-record.ts';
import { drawCovers } from './covers.ts';
import { largePicture } from './large-picture.ts';
import { ownFolder } from './repository-calls.ts';
import { hangElsewhere, hangFrom } from './walls.ts';

const WORKERS = 4;
const DRAWN_AFTER = 12;
const WAITS = [1000, 3000];

interface Taken {
  path?: string;
  name?: string;
  key?: string;
  type?: string;
  error?: string;
}

const DRAWING_SIDE = 2048;

/** A drawing is shown as a picture, in which nothing runs and nothing is fetched; it has no size of its own that would be too small. */
async function drawnDrawing(file: File): Promise<HTMLCanvasElement> {
  const picture = await readPicture(new Blob([file], { type: 'image/svg+xml' }));
  const { width, height } = sizeOf(picture);
  return drawScaled(picture, { width: width || 1, height: height || 1 }, DRAWING_SIDE / Math.max(width, height, 1), { seeThrough: true });
}

async function drawnPicture(file: File): Promise<HTMLCanvasElement> {
  const picture = await createImageBitmap(file);
  const surface = drawScaled(picture, picture, 1, { seeThrough: true });
  picture.close();
  return surface;
}

/** A picture that the store may not read goes up as the browser draws it. */
async function prepared(file: File): Promise<Blob> {
  if (isPlainPicture(file.type)) return file;
  try {
    const surface = await (isDrawing(file) ? drawnDrawing(file) : drawnPicture(file));
    const written = (type: string): Promise<Blob | null> => new Promise((resolve) => surface.toBlob(resolve, type, 0.92));
    const webp = await written('image/webp');
    return (webp?.type === 'image/webp' ? webp : await written('image/png')) ?? file;
  } catch {
    return file;
  }
}

async function send(file: File, folder: string): Promise<Taken> {
  const isPicture = isPictureFile(file);
  const body = isPicture ? await prepared(file) : file;
  // Sent again when the answer was lost, and taken once.
  const query = new URLSearchParams({ fileName: file.name, upload: newId(), ...(folder && { folder }) });
  const answer = await retry(
    () =>
      fetchAsOwner(`${config.api}/${isPicture ? 'pictures' : 'documents'}?${query}`, {
        method: 'POST',
        credentials: 'same-origin',
        headers: { 'Content-Type': body.type || 'application/octet-stream' },
        body,
      }),
    { waits: WAITS },
  );
  const taken = (await answer.json().catch(() => ({}))) as Taken;
  if (!answer.ok) throw new Error(taken.error || 'Not taken');
  return taken;
}

const sendLarge = (file: File, folder: string): Promise<Taken> =>
  (window.zuntLargePicture ?? largePicture)(file, {
    base: `${config.api}/pictures/large`,
    folder,
    progress: (sent, size, step) => say(progressText(file.name, sent, size, step)),
  });

/** Puts files into the repository; with a documents wall, into its folder and so onto the wall. */
async function upload(files: readonly File[], into?: ShopBlock): Promise<void> {
  if (files.length > 0) await busyToTheEnd(() => putIn(files, into));
}

async function putIn(files: readonly File[], into?: ShopBlock): Promise<void> {
  const page = here();
  const folder = into?.folder ?? (ownFolder(state.folder) ? state.folder : '');
  const count: UploadCount = { all: files.length, done: 0, failed: 0, reason: '' };
  const added: string[] = [];
  const waiting = [...files];

  const put = async (file: File): Promise<void> => {
    const { path, name, key, type } = await (isLargePicture(file) ? sendLarge(file, folder) : send(file, folder));
    if (path && !state.pictures.some((picture) => picture.path === path)) {
      state.pictures.unshift({ path, name: name || file.name, folders: folder ? [folder] : [] });
    }
    if (!isPictureFile(file) && key && type !== 'picture') added.push(key);
  };
  const work = async (): Promise<void> => {
    for (let file = waiting.shift(); file; file = waiting.shift()) {
      try {
        await put(file);
      } catch (failure) {
        count.failed += 1;
        count.reason = (failure as Error).message;
      }
      count.done += 1;
      say(countText(count), count.failed > 0);
      if (count.done % DRAWN_AFTER === 0) hub.drawRepository?.();
    }
  };
  await Promise.all(Array.from({ length: WORKERS }, work));
  await hub.readRepository?.();
  if (folder && added.length > 0) {
    const isHung = hangFrom(folder, added);
    if (isHung) changed();
    void drawCovers(added);
    if (page !== here()) {
      try {
        await hangElsewhere(page, folder, added);
      } catch (failure) {
        say((failure as Error).message, true);
        return;
      }
    }
    // What was not taken is still to be read once the page is saved.
    if (isHung && !(await saved())) return;
  }
  say(endText(count), count.failed > 0);
}

const choose = (): void => $('#peFiles').click();

export function uploadTile(isRow = false): HTMLButtonElement {
  const label = 'Upload from this device';
  return h(
    'button',
    { class: `pe-upload${isRow ? ' is-row' : ''}`, type: 'button', title: label, 'aria-label': label, onclick: choose },
    icon('i-image-plus'),
    'Upload',
  );
}

export function bindUpload(): void {
  hub.upload = upload;
  const chosen = $('#peFiles');
  $('#peUpload').addEventListener('click', choose);
  chosen.addEventListener('change', () => {
    const files = [...(chosen.files ?? [])];
    // The same file can be chosen again.
    chosen.value = '';
    void upload(files);
  });
  const panel = $('#peRepo');
  panel.addEventListener('dragover', (event) => {
    if (!event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
  });
  panel.addEventListener('drop', (event) => {
    event.preventDefault();
    void upload([...(event.dataTransfer?.files ?? [])]);
  });
}
