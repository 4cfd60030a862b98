// A documents wall fills from a folder of its own: what hangs on the wall lies in the folder, and what comes into the folder hangs on it.

import { changesBetween } from '#page/rules/record-changes.ts';
import { hub } from '../hub.ts';
import { api, doOnce, write } from '../request.ts';
import type { PageSave, RepositoryDocument, RepositoryFolder, ShopEditorState } from '../rules/answers.ts';
import { onPage, type ShopBlock, walling } from '../rules/record.ts';
import { readOthersChanges } from '../saving/other-windows.ts';
import { changed } from '../saving/saving.ts';
import { say } from '../status.ts';
import { docOf, here, onCanvas, pageAlone, state } from '../working-record.ts';
import { drawCovers } from './covers.ts';
import { stillInFolder } from './repository-calls.ts';

const NAME = 'Document wall';

/** The walls whose folder is being made, so that none gets two. */
const making = new Map<string, Promise<string>>();

function freeName(): string {
  const taken = new Set(state.folders.map(({ name }) => name.toLowerCase()));
  let name = NAME;
  for (let count = 2; taken.has(name.toLowerCase()); count += 1) name = `${NAME} ${count}`;
  return name;
}

async function makeFolder(wall: ShopBlock): Promise<string> {
  try {
    const folder = await doOnce<RepositoryFolder>({ name: freeName() }, '/folders', wall.id);
    const { id } = folder;
    wall.folder = id;
    // Also where the reading is lost it is known, and no second one is made.
    if (!state.folders.some((one) => one.id === id)) state.folders = [...state.folders, folder];
    await hub.readRepository?.();
    changed();
    void filed(wall, wall.files ?? []);
    return id;
  } catch (failure) {
    say((failure as Error).message, true);
    return '';
  } finally {
    making.delete(wall.id);
  }
}

/** The wall's folder, made when it has none; empty when that failed. */
async function wallFolder(wall: ShopBlock): Promise<string> {
  if (state.folders.some(({ id }) => id === wall.folder)) return wall.folder!;
  const made = making.get(wall.id) ?? makeFolder(wall);
  making.set(wall.id, made);
  return made;
}

function openFolder(id: string): void {
  state.repositoryKind = 'documents';
  state.folder = id;
  hub.drawRepository?.();
}

/** A wall that has just come to be stands with its folder open, ready for documents. */
async function hang(wall: ShopBlock): Promise<void> {
  const isThere = stillInFolder();
  const id = await wallFolder(wall);
  if (id && isThere()) openFolder(id);
}

/** Documents that came into a folder hang on every wall that fills from it; true when there was one. */
export function hangFrom(folder: string, ids: readonly string[], blocks = onCanvas()): boolean {
  let isHung = false;
  for (const wall of blocks.filter((block) => walling(block) && block.folder === folder)) {
    const fresh = ids.filter((id) => !wall.files!.includes(id));
    if (fresh.length === 0) continue;
    wall.files = [...wall.files!, ...fresh];
    isHung = true;
  }
  return isHung;
}

/** The same on a page from which the seller has gone on to another one. */
export async function hangElsewhere(page: string, folder: string, ids: readonly string[]): Promise<void> {
  const { draft } = await api<ShopEditorState>('GET', undefined, pageAlone(page));
  const hung = structuredClone(draft);
  if (!hangFrom(folder, ids, onPage(hung.blocks))) return;
  await write('PUT', { changes: changesBetween(draft, hung) } satisfies PageSave, page);
  // They may be back by now.
  if (page === here()) await readOthersChanges();
}

const putInto = (id: string, folder: string): Promise<unknown> => write('PUT', { folder }, `/documents/${encodeURIComponent(id)}/folder`);

/** Moves a document into a folder of the repository. */
export async function moveDocument({ id }: RepositoryDocument, folder: string): Promise<void> {
  try {
    await putInto(id, folder);
  } catch (failure) {
    say((failure as Error).message, true);
    return;
  }
  const isHung = !!folder && hangFrom(folder, [id]);
  await hub.readRepository?.();
  if (!isHung) return;
  changed();
  void drawCovers([id]);
}

/** Documents that were put onto a wall go into its folder. Those of the law stay where they are. */
export async function filed(block: ShopBlock, ids: readonly string[]): Promise<void> {
  if (!walling(block)) return;
  const { folder } = block;
  const files = ids.flatMap((id) => docOf(id) ?? []);
  for (const file of files) {
    if (!folder || file.folders.includes(folder) || file.id.startsWith('legal-')) continue;
    try {
      await putInto(file.id, folder);
      file.folders = [folder];
      hub.drawRepository?.();
    } catch {
      // It hangs on the wall all the same.
    }
  }
  await drawCovers(ids);
}

export function bindWalls(): void {
  Object.assign(hub, { wallFolder, foldersMade: () => Promise.all(making.values()), hang, openFolder, drawCovers });
}
