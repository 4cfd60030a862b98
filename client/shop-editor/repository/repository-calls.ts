import { hub } from '../hub.ts';
import { write } from '../request.ts';
import { say } from '../status.ts';
import { state } from '../working-record.ts';

/** A folder of a repository that the shop only reuses never changes here. */
export const ownFolder = (id: string): boolean => !!id && !id.startsWith('repository:');

/** Called at a press; what it gives says later whether the repository still shows the same. */
export function stillInFolder(): () => boolean {
  const place = (): string => JSON.stringify([state.repositoryKind, state.folder, state.query]);
  const at = place();
  return () => at === place();
}

/** Moves pictures into a folder together; the empty id is none. False when the server refused. */
export async function moveToFolder(pictures: string[], folder: string): Promise<boolean> {
  try {
    await write('POST', { folder, pictures }, '/folder-pictures');
  } catch (failure) {
    say((failure as Error).message, true);
    return false;
  }
  await hub.readRepository?.();
  say(`${pictures.length} moved`);
  return true;
}
