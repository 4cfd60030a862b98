// What somebody dropped from the computer: files, and whole folders with everything in them.
import { joinPath, keptName } from '#files/rules/cloud-entry.ts';
import { newId } from '../rules/new-id.ts';

/** Browsers also make a file of a picture that somebody moves a little in the page itself. */
const OWN_DRAG = `application/x-zunt-${newId()}`;
document.addEventListener('dragstart', ({ dataTransfer }) => {
  // What is dragged without a file stays as the browser has it.
  if (dataTransfer?.types.includes('Files')) dataTransfer.setData(OWN_DRAG, '1');
});
document.addEventListener('drop', (event) => {
  // It would leave its address among the words.
  if (event.dataTransfer?.types.includes(OWN_DRAG) && (event.target as Element).matches('textarea, input')) event.preventDefault();
});

/** Whether files are dragged that come from outside this page. */
export const carriesFiles = ({ dataTransfer }: DragEvent): boolean =>
  !!dataTransfer?.types.includes('Files') && !dataTransfer.types.includes(OWN_DRAG);

/** Paths begin at the folder that it was dropped on. */
export type Dropped = { file: File; folder: string } | { makeFolder: string };

/** Call it while the drop is being handled: later the browser gives nothing away. */
export function droppedFiles(transfer: DataTransfer): Promise<Dropped[]> {
  const given = [...transfer.items]
    .filter(({ kind }) => kind === 'file')
    .map((item) => {
      const entry = item.webkitGetAsEntry?.();
      // Safari can't read a file by its entry when a script has made the drop.
      return entry?.isDirectory ? entry : item.getAsFile();
    });
  return walk(given, '');
}

/** Systems leave these in folders; nobody put them there. */
const LEFTOVER = /^(?:\.DS_Store|\.localized|\._.*|Thumbs\.db|desktop\.ini)$/i;

/** The same for rooms without folders: the files alone, wherever they lay. */
export async function filesDropped(transfer: DataTransfer): Promise<File[]> {
  try {
    const dropped = await droppedFiles(transfer);
    return dropped.flatMap((one) => ('file' in one && !(one.folder && LEFTOVER.test(one.file.name)) ? one.file : []));
  } catch {
    throw new Error('What was dropped could not be read.');
  }
}

async function walk(entries: readonly (FileSystemEntry | File | null)[], folder: string): Promise<Dropped[]> {
  const found: Dropped[] = [];
  for (const entry of entries) {
    if (entry instanceof File) found.push({ file: entry, folder });
    else if (entry?.isFile) {
      const file = await new Promise<File>((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject));
      found.push({ file, folder });
    } else if (entry?.isDirectory) {
      const makeFolder = joinPath(folder, keptName(entry.name));
      found.push({ makeFolder });
      const reader = (entry as FileSystemDirectoryEntry).createReader();
      for (;;) {
        const batch = await new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
        if (batch.length === 0) break;
        for (const one of await walk(batch, makeFolder)) found.push(one);
      }
    }
  }
  return found;
}

/** Word processors and spreadsheets add a picture to the words that somebody copied. */
export const bringsWords = (data: DataTransfer): boolean =>
  !!new DOMParser().parseFromString(data.getData('text/html'), 'text/html').body.textContent?.trim();
