import type { PageChanges } from '#shop-editor/rules/page-changes.ts';
import { type Field, text } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';

const isRecord = (given: unknown): given is Record<string, unknown> => typeof given === 'object' && given !== null && !Array.isArray(given);

/** Only its shape is looked at here: what comes of it is read as a whole page. */
export const pageChanges: Field<PageChanges> = (given, name) => {
  if (!isRecord(given) || !isRecord(given.page) || !isRecord(given.blocks))
    return refuse(400, 'This request could not be read.', { field: name });
  const blocks = Object.entries(given.blocks).map(([id, change]) => [
    text(id, name),
    change === null || isRecord(change) ? change : refuse(400, 'This request could not be read.', { field: name }),
  ]);
  return { page: given.page, blocks: Object.fromEntries(blocks) } as PageChanges;
};
