// Files from the device go into the shop's repository, four at a time.

import { askServer } from '#page/asking/ask-server.ts';
import { drawScaled, readPicture, sizeOf } from '#page/files/smaller-picture.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { takeDropped } from '../dropped.ts';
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
  wishesOf,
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
const WAITS = [1000, 3000, 10_000];

interface Taken {
  path?: string;
  name?: string;
  key?: string;
  type?: string;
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
async function prepared(file: File): Promise<File> {
  if (!isPictureFile(file) || isLargePicture(file) || isPlainPicture(file.type)) return file;
  try {
    const surface = await (isDrawing(file) ? drawnDrawing(file) : drawnPicture(file));
    const written = (type: string): Promise<Blob | null> => new Promise((resolve) => surface.toBlob(resolve, type, 0.92));
    const webp = await written('image/webp');
    const drawn = webp?.type === 'image/webp' ? webp : await written('image/png');
    return drawn ? new File([drawn], file.name, { type: drawn.type }) : file;
  } catch {
    return file;
  }
}

const send = (file: File, folder: string, upload: string): Promise<Taken> =>
  askServer<Taken>(
    `${config.api}/${isPictureFile(file) ? 'pictures' : 'documents'}?${new URLSearchParams({ fileName: file.name, upload, ...(folder && { folder }) })}`,
    { method: 'POST', headers: { 'Content-Type': file.type || 'application/octet-stream' }, body: file, otherwise: 'Not taken' },
  );

const sendLarge = (file: File, folder: string, upload: string): Promise<Taken> =>
  (window.zuntLargePicture ?? largePicture)(file, {
    base: `${config.api}/pictures/large`,
    folder,
    upload,
    progress: (sent, size, step) => say(progressText(file.name, sent, size, step)),
  });

/** Moved or changed on the device since it was chosen: a request could not tell that from a line that broke. */
async function checkReadable(file: File): Promise<void> {
  await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => {
      throw new Error(`${file.name} could not be read`);
    });
}

const uploads = requestIds();
/** Where one of many failed, people choose all of them again: until all have come, those that are there are known by their ids. */
const untilAllCame = { ...uploads, taken: () => {} };

/** Puts files into the repository; with a documents wall, into its folder and so onto the wall. */
async function upload(files: readonly File[], into?: ShopBlock): Promise<void> {
  if (files.length > 0) await busyToTheEnd(() => putIn(files, into));
}

async function putIn(files: readonly File[], into?: ShopBlock): Promise<void> {
  const page = here();
  const folder = into?.folder ?? (ownFolder(state.folder) ? state.folder : '');
  const count: UploadCount = { all: files.length, done: 0, failed: 0, reason: '' };
  const added: string[] = [];
  const wishes = wishesOf(files, folder);
  const waiting = [...files.entries()];

  const put = async (file: File, wish: string): Promise<void> => {
    await checkReadable(file);
    const ready = await prepared(file);
    const way = isLargePicture(ready) ? sendLarge : send;
    const { path, name, key, type } = await sendOnce(untilAllCame, wish, (upload) => way(ready, folder, upload), WAITS);
    if (path && !state.pictures.some((picture) => picture.path === path)) {
      state.pictures.unshift({ path, name: name || file.name, folders: folder ? [folder] : [] });
    }
    if (!isPictureFile(file) && key && type !== 'picture') added.push(key);
  };
  const work = async (): Promise<void> => {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const [index, file] = next;
      try {
        await put(file, wishes[index]!);
      } catch (failure) {
        count.failed += 1;
        count.reason = (failure as Error).message;
      }
      count.done += 1;
      say(countText(count), count.failed > 0);
      if (count.done % DRAWN_AFTER === 0) hub.drawRepository?.();
    }
  };
  // The first one may take a minute.
  say(countText(count));
  await Promise.all(Array.from({ length: WORKERS }, work));
  if (count.failed === 0) for (const wish of wishes) uploads.taken(wish);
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
  panel.addEventListener('drop', async (event) => upload(await takeDropped(event)));
}
