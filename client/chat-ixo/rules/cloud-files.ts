import type { CloudDocument } from '#files/rules/filed-documents.ts';
import { searchable } from '#page/rules/searchable.ts';

type Named = Pick<CloudDocument, 'fileName'>;

/** More are found by their names. */
const MOST_SHOWN = 200;

export const isPicture = ({ contentType = '' }: Pick<CloudDocument, 'contentType'>): boolean =>
  /^image\/(?:jpeg|png|webp|gif|avif)$/i.test(contentType);

/** A mailbox's own documents, the newest first. */
export const ownNewestFirst = <One extends CloudDocument>(documents: readonly One[], profile: string): One[] =>
  documents
    .filter(({ ownerProfileId }) => ownerProfileId === profile)
    .sort(({ createdAt: a = '' }, { createdAt: b = '' }) => (a < b ? 1 : a > b ? -1 : 0));

export function foundByName<One extends Named>(documents: readonly One[], search: string): One[] {
  const words = searchable(search.trim());
  return documents.filter(({ fileName }) => searchable(fileName ?? '').includes(words)).slice(0, MOST_SHOWN);
}

/** Where a document's picture stands at a width in pixels. */
export const pictureAt = ({ id, ownerProfileId }: Pick<CloudDocument, 'id' | 'ownerProfileId'>, width: number): string =>
  `/api/mailboxes/${encodeURIComponent(ownerProfileId)}/cloud/pictures?${new URLSearchParams({ id, w: String(width) })}`;

/** What stands for a file without a picture: the end of its name. */
export const kindOf = ({ fileName }: Partial<Named>): string => (fileName ?? '').split('.').at(-1)!.slice(0, 5).toUpperCase() || 'FILE';
