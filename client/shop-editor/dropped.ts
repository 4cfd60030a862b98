import { droppedFiles } from '#page/dropped-files.ts';
import { isLeftover } from './rules/uploads.ts';
import { say } from './status.ts';

/** The files that were dropped from the device, also those in folders. Call it while the drop is being handled. */
export async function takeDropped(drop: DragEvent): Promise<File[]> {
  drop.preventDefault();
  if (!drop.dataTransfer) return [];
  try {
    const dropped = await droppedFiles(drop.dataTransfer);
    return dropped.flatMap((one) => ('file' in one && !(one.folder && isLeftover(one.file.name)) ? one.file : []));
  } catch {
    say('What was dropped could not be read.', true);
    return [];
  }
}
