import { filesDropped } from '#page/files/dropped-files.ts';
import { say } from './status.ts';

/** The files that were dropped from the device, also those in folders. Call it while the drop is being handled. */
export async function takeDropped(drop: DragEvent): Promise<File[]> {
  drop.preventDefault();
  if (!drop.dataTransfer) return [];
  try {
    return await filesDropped(drop.dataTransfer);
  } catch (failure) {
    say((failure as Error).message, true);
    return [];
  }
}
