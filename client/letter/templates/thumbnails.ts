// The first page of each letterhead, small.
import { fetchFile } from '#page/asking/fetch-file.ts';
import type { LetterTemplate } from '../rules/templates.ts';
import { renderLetterPdfThumbnail } from './pdf-pages.ts';

/** By letterhead and version, for as long as the page lives. One that could not be drawn is not tried again. */
const letterTemplateThumbnails = new Map<string, Promise<string | undefined>>();

export function letterTemplateThumbnail({ id, name, version = 0, hasPdf, fileUrl, format }: LetterTemplate): Promise<string | undefined> {
  if (!hasPdf || !fileUrl) return Promise.resolve(undefined);
  if (format === 'image') return Promise.resolve(fileUrl);
  const key = `${id}:${version}`;
  const known = letterTemplateThumbnails.get(key);
  if (known) return known;
  const draw = async (): Promise<string> => {
    const bytes = await fetchFile(fileUrl);
    // The renderer takes the bytes for itself.
    return renderLetterPdfThumbnail(bytes.slice()).catch((failure: unknown) => {
      console.warn(`The preview of "${name}" is drawn once more`, failure);
      return renderLetterPdfThumbnail(bytes);
    });
  };
  const drawing = draw().catch((failure: unknown) => {
    console.warn(`"${name}" has no preview`, failure);
    return undefined;
  });
  letterTemplateThumbnails.set(key, drawing);
  return drawing;
}
