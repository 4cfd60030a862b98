// The open page between this window and the server: what the server answered last, and what stands here.
import { isSame } from '#page/rules/record-changes.ts';
import { acceptArrangement, kept } from '../canvas/arrangement.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import type { ShopEditorState } from '../rules/answers.ts';
import { joined } from '../rules/page-merge.ts';
import type { ShopBlock, ShopPageDraft } from '../rules/record.ts';
import { docOf, here, state } from '../working-record.ts';
import { keepWritten, withoutWritten } from './taken-away.ts';

const LISTS = ['repository', 'carousels', 'pictures', 'documents', 'folders', 'pages'] as const;

function readAnswer(data: Partial<ShopEditorState>): void {
  for (const name of LISTS) if (name in data) Object.assign(state, { [name]: data[name] ?? [] });
  state.live = data.live;
  state.liveAt = data.liveAt ?? '';
  state.draftAt = data.draftAt ?? '';
  state.saved = data.draft;
  state.known = data.draft;
  state.version = data.version;
}

/**
 * Takes a server's answer in. The page on the screen stays what the seller made; what others changed since `known`, the draft that this
 * window had in mind, joins it. An answer that comes after a newer one says nothing.
 */
export function adopt(data: Partial<ShopEditorState>, known = state.known): void {
  // The empty page on the screen would count as what the seller made of the one that was not read yet.
  if (!isRead()) return;
  if ((data.version ?? 0) < (state.version ?? 0)) return;
  readAnswer(data);
  if (known && data.draft) takeOthersChanges(known, data.draft);
}

/** Opens a page that was read: what is on the screen from now on, and where saves go. */
export function takePage(answer: ShopEditorState): void {
  readAnswer(answer);
  state.page = structuredClone(answer.draft);
  state.selected = '';
}

/** The page as it is saved, with what the seller asks of the assistant. */
export function pageToSave(): ShopPageDraft {
  const { instruction: _, ...page } = withoutWritten(kept());
  const instruction = $('#peAiText').value.trim();
  return { ...page, ...(instruction && { instruction }) };
}

function overwrite<Of extends object>(old: Of, next: Of): Of {
  for (const name of Object.keys(old) as (keyof Of)[]) if (!(name in next)) delete old[name];
  return Object.assign(old, next);
}

function takeOthersChanges(known: ShopPageDraft, draft: ShopPageDraft): void {
  if (isSame(known, draft)) return;
  const both = joined(known, pageToSave(), draft);
  const merged = both.page;
  state.known = keepWritten(known, merged, both.known);
  acceptArrangement(merged);
  // The records stay the same ones: a drag or a field of the panel may hold them.
  const before = new Map(state.page.blocks.map((block) => [block.id, block]));
  const blocks = merged.blocks.map((block) => {
    const old = before.get(block.id);
    return old ? overwrite(old, block) : block;
  });
  overwrite(state.page, { ...merged, blocks });
  const instruction = merged.instruction ?? '';
  if ($('#peAiText').value.trim() !== instruction) $('#peAiText').value = instruction;
  hub.offerUndo?.();
  hub.draw?.();
  if (blocks.some(holdsUnknown)) void hub.readRepository?.().then(() => hub.drawCovers?.());
}

/** Others may have put in the documents and the folder that they hung on the page. */
const holdsUnknown = ({ files, folder }: ShopBlock): boolean =>
  !!files?.some((id) => !docOf(id)) || (!!folder && !state.folders.some(({ id }) => id === folder));

/** Where the open page is saved. */
export const pageAddress = (): string => `${config.api}${here()}`;

/** Until the page was read there is nothing to save, and an empty page must not take its place. */
export const isRead = (): boolean => !!state.saved;
