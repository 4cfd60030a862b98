// The files of the next message: chosen, dropped, pasted or photographed.
import { composeInlinePicture } from '#page/picture-file.ts';
import { isPictureFile } from '#page/rules/picture-names.ts';
import { toast } from '#page/toast.ts';
import type { ChatPlace } from '../place.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { drawStagedFiles } from './staged-cards.ts';

const MOST_FILES = 30;
const LARGEST_FILE = 67_108_864;
const LARGEST_PICTURE = 5_242_880;
const SENT_AS_IT_IS = /^image\/(?:png|jpeg|gif|webp)$/;

/** Rejects with the reason when the file cannot be sent. */
async function teamMessageItem(file: File): Promise<StagedFile> {
  const type = file.type.toLowerCase() || 'application/octet-stream';
  const isPicture = isPictureFile(file);
  if (isPicture && (!SENT_AS_IT_IS.test(type) || file.size > LARGEST_PICTURE)) return composeInlinePicture(file);
  if (file.size > LARGEST_FILE) throw new Error('larger than 64 MB');
  return { name: file.name, file, size: file.size, type };
}

/** The files that the next message in a place takes along. One that could not be sent goes only where it was sent to. */
export const readyFiles = ({ target }: ChatPlace): StagedFile[] =>
  state.messageAttachments.filter(({ isLeaving, sentTo = target }) => !isLeaving && sentTo === target);

export function dropFiles(gone: readonly StagedFile[]): void {
  const files = new Set(gone);
  state.messageAttachments = state.messageAttachments.filter((file) => !files.has(file));
  drawStagedFiles();
}

/** Adds files to the next message, or puts them in place of those that wait. Answers those that were taken, and tells of the others. */
export async function stageFiles(files: readonly File[], place: ChatPlace, replace: boolean): Promise<readonly StagedFile[]> {
  const staged: StagedFile[] = [];
  const refused: string[] = [];
  for (const file of files) {
    try {
      staged.push(await teamMessageItem(file));
    } catch (failure) {
      refused.push(`${file.name} (${(failure as Error).message})`);
    }
  }
  const waiting = readyFiles(place);
  const kept = replace ? [] : waiting;
  const taken = staged.slice(0, Math.max(0, MOST_FILES - kept.length));
  const others = staged.length - taken.length;
  if (others > 0) refused.push(`${others} more - a message carries up to ${MOST_FILES} attachments`);
  state.messageAttachments = [...state.messageAttachments.filter((file) => !replace || !waiting.includes(file)), ...taken];
  drawStagedFiles();
  if (refused.length > 0) toast(`Not attached: ${refused.join(', ')}`, 'error', 7000);
  return taken;
}
