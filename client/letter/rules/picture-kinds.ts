// What a file is, as far as a letter asks, and how the pictures are called that can be put on one.
import { searchable } from '#page/rules/searchable.ts';

const PICTURE_NAME = /\.(?:png|jpe?g|webp|gif|bmp|avif|hei[cf]|tiff?|svg)$/i;

interface Named {
  name: string;
  type: string;
}
export const isPictureFile = ({ name, type }: Named): boolean => /^image\//i.test(type) || PICTURE_NAME.test(name);
export const isLetterDropPdf = ({ name, type }: Named): boolean => type.toLowerCase() === 'application/pdf' || /\.pdf$/i.test(name);

export const LETTER_DROP_MAX_BYTES = 50 * 1024 * 1024;
export const LETTER_DROP_PDF_PAGES = 10;
export const MOST_ASSET_BYTES = 5 * 1024 * 1024;

/** A picture that can be put on a letter: from the document store, from this device, or one that is only remembered. */
export interface LetterAssetRecord {
  id: string;
  fileName: string;
  contentType?: string;
  type?: string;
  size?: number;
  projectName?: string;
  reason?: string;
  category?: string;
  /** Of a file of this device: what tells two of them apart, where it lies in the chosen folder, and the file. */
  key?: string;
  relativePath?: string;
  localFile?: File;
  previewUrl?: string;
}

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const BY_NAME: Record<string, string> = { png: 'image/png', jpg: 'image/jpeg', jpeg: 'image/jpeg', webp: 'image/webp' };

/** Its type as it says, else by its name; nothing for what is no such picture. */
export function letterAssetContentType({ contentType, type, localFile, fileName }: LetterAssetRecord): string | undefined {
  const declared = (contentType || type || localFile?.type || '').split(';')[0]!.trim().toLowerCase();
  return TYPES.includes(declared) ? declared : BY_NAME[/\.(\w+)$/.exec(fileName || localFile?.name || '')?.[1]?.toLowerCase() ?? ''];
}

export const letterAssetSearchText = ({ fileName, relativePath, projectName, id, reason, category }: LetterAssetRecord): string =>
  searchable([fileName, relativePath, projectName, id, reason, category].join(' '));
