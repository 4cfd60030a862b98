// Taking files for the next message: chosen, dropped, pasted or photographed.
import { toast } from '#page/drawing/toast.ts';
import { composeInlinePicture } from '#page/files/picture-file.ts';
import { isPictureFile } from '#page/rules/picture-names.ts';
import type { ChatPlace } from '../place.ts';
import type { StagedFile } from '../services.ts';
import { drawStagedFiles } from './staged-cards.ts';
import { addFiles, dropFiles, newFileId, waitingFiles } from './staged-files.ts';

const MOST_FILES = 30;
const LARGEST_FILE = 67_108_864;
const LARGEST_PICTURE = 5_242_880;
const SENT_AS_IT_IS = /^image\/(?:png|jpeg|gif|webp)$/;

/** Rejects with the reason when the file cannot be sent. */
async function teamMessageItem(file: File): Promise<Omit<StagedFile, 'id' | 'chat'>> {
  const type = file.type.toLowerCase() || 'application/octet-stream';
  if (isPictureFile(file) && (!SENT_AS_IT_IS.test(type) || file.size > LARGEST_PICTURE)) {
    // What this browser can't read as a picture, others may.
    const picture = await composeInlinePicture(file).catch(() => undefined);
    if (picture) return picture;
  }
  if (file.size > LARGEST_FILE) throw new Error('larger than 64 MB');
  return { name: file.name, file, size: file.size, type };
}

/** Adds files to the next message, or puts them in place of those that wait. Answers those that were taken, and tells of the others. */
export async function stageFiles(
  files: readonly File[],
  { key: chat, sealed: isSealed }: ChatPlace,
  { replace }: { replace: boolean },
): Promise<readonly StagedFile[]> {
  const staged: StagedFile[] = [];
  const refused: string[] = [];
  let others = 0;
  for (const file of files) {
    // A folder may hold thousands.
    if (staged.length === MOST_FILES) {
      others += 1;
      continue;
    }
    try {
      staged.push({ ...(await teamMessageItem(file)), id: newFileId(), chat, isSealed });
    } catch (failure) {
      refused.push(`${file.name} (${(failure as Error).message})`);
    }
  }
  if (replace) dropFiles(waitingFiles(chat));
  const taken = staged.slice(0, Math.max(0, MOST_FILES - waitingFiles(chat).length));
  others += staged.length - taken.length;
  if (others > 0) refused.push(`${others} more - a message carries up to ${MOST_FILES} attachments`);
  addFiles(taken);
  drawStagedFiles();
  if (refused.length > 0) toast(`Not attached: ${refused.join(', ')}`, 'error', 7000);
  return taken;
}
