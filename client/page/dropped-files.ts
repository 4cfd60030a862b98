// What somebody dropped from the computer: files, and whole folders with everything in them.
import { joinPath, keptName } from '#files/rules/cloud-entry.ts';

/** Paths begin at the folder that it was dropped on. */
export type Dropped = { file: File; folder: string } | { makeFolder: string };

/** Call it while the drop is being handled: later the browser gives nothing away. */
export function droppedFiles(transfer: DataTransfer): Promise<Dropped[]> {
  const entries = [...transfer.items]
    .filter(({ kind }) => kind === 'file')
    .map((item) => item.webkitGetAsEntry?.())
    .filter((entry) => !!entry);
  const files = [...transfer.files];
  return entries.length > 0 ? walk(entries, '') : Promise.resolve(files.map((file) => ({ file, folder: '' })));
}

/** Systems leave these in folders; nobody put them there. */
const isLeftover = (name: string): boolean => /^(?:\.DS_Store|\.localized|\._.*|Thumbs\.db|desktop\.ini)$/i.test(name);

/** The same where folders don't matter: the files in them, one beside the other. */
export async function filesDropped(transfer: DataTransfer): Promise<File[]> {
  const dropped = await droppedFiles(transfer);
  return dropped.flatMap((one) => ('file' in one && !(one.folder && isLeftover(one.file.name)) ? one.file : []));
}

async function walk(entries: readonly FileSystemEntry[], folder: string): Promise<Dropped[]> {
  const found: Dropped[] = [];
  for (const entry of entries) {
    if (entry.isFile) {
      const file = await new Promise<File>((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject));
      found.push({ file, folder });
    } else if (entry.isDirectory) {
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
