// Sends files to the folder store, one after the other.

import { ApiError } from '#page/asking/api.ts';
import { withoutTurns } from '#page/drawing/format.ts';
import { toast } from '#page/drawing/toast.ts';
import type { Dropped } from '#page/files/dropped-files.ts';
import { newId } from '#page/rules/new-id.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { sendFile } from '#page/sending/send-file.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { tellFoldersChanged } from '../changes.ts';
import { $ } from '../dom.ts';
import { joinPath, keptName } from '../rules/cloud-entry.ts';
import { showStatus } from './browse.ts';
import { cloud } from './cloud.ts';
import { cloudBase, makeFolder } from './requests.ts';

/** The server takes a file once, also where it was moved before its answer came: a lost one costs nothing but the time. */
const WAITS = [1000, 4000, 15_000];

/** Gives the files that did not go up. Whatever is shown meanwhile, they go to the mailbox and folder of the beginning. */
export async function uploadCloudFiles(items: Promise<readonly Dropped[]>, folder = cloud.path, profile = cloud.profile): Promise<File[]> {
  let dropped: readonly Dropped[];
  try {
    dropped = await items;
  } catch {
    toast('What was dropped could not be read.', 'error');
    return [];
  }
  if (dropped.length === 0) return [];
  const { left, refused } = await busyToTheEnd(() => sendAll(dropped, folder, profile));
  tellFoldersChanged(profile);
  await services.files?.loadDocuments();
  // What did not go up stays told, also when the folders could not be read either.
  if (refused) showStatus(refused);
  return left;
}

async function sendAll(dropped: readonly Dropped[], folder: string, profile: string): Promise<{ left: File[]; refused: string }> {
  const refusals: string[] = [];
  for (const one of dropped) {
    if (!('makeFolder' in one)) continue;
    try {
      await retry(() => makeFolder(profile, joinPath(folder, one.makeFolder)), { waits: WAITS });
    } catch (failure) {
      // One that exists is filled.
      if (!(failure instanceof ApiError) || failure.status !== 409) refusals.push(`${one.makeFolder}: ${(failure as Error).message}`);
    }
  }
  const files = dropped.filter((one) => 'file' in one);
  const left: File[] = [];
  for (const [index, { file, folder: within }] of files.entries()) {
    const name = withoutTurns(file.name);
    const doing = files.length > 1 ? `Uploading ${index + 1} of ${files.length} · ${name}…` : `Uploading ${name}…`;
    showStatus(doing);
    showProgress(0);
    const progress = (part: number): void => {
      showStatus(`${doing} · ${Math.round(part * 100)} %`);
      showProgress(part);
    };
    const requestId = newId();
    try {
      await retry(() => putCloudFile(file, joinPath(folder, within), { progress, profile, requestId }), { waits: WAITS });
    } catch (failure) {
      refusals.push(`${name}: ${(failure as Error).message}`);
      left.push(file);
    }
  }
  showProgress();
  const sent = files.length - left.length;
  const all = files.length === 1 ? `${withoutTurns(files[0]!.file.name)} uploaded.` : `${files.length} files uploaded.`;
  const refused = refusals.length > 0 ? `${sent} uploaded. Not uploaded - ${refusals.join(' · ')}` : '';
  showStatus(refused || all);
  return { left, refused };
}

function showProgress(part?: number): void {
  $('#cloudProgress').hidden = part === undefined;
  $('#cloudProgress').value = part ?? 0;
}

/** Sends one file as it is. A line that broke fails as a `TypeError`, which may be tried again. */
async function putCloudFile(
  file: File,
  folder: string,
  { progress, profile, requestId }: { progress(part: number): void; profile: string; requestId: string },
): Promise<Record<string, unknown>> {
  // Moved or changed on the computer since it was chosen: trying again would not help, and a request could not tell.
  await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => {
      throw new Error('The file could not be read.');
    });
  const query = new URLSearchParams({ folder, name: keptName(file.name), type: file.type, requestId });
  return sendFile(`${cloudBase(profile)}/files?${query}`, file, { method: 'PUT', progress });
}
