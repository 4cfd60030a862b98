// What a page needs before its first words stands in its markup: the script that runs before anything is drawn, and, until the browser
// has that file, the main page's sheet. A file of its own would come one answer later, which a slow line takes half a second for.
import { getCookie } from 'hono/cookie';
import type { Asked } from '../platform.ts';

/** Names the sheet that the browser has fetched. Only the main page's: many windows show that page, and each would bring it along. */
const HAS_SHEET = 'zunt-sheet';

export interface FirstFiles {
  /** The markup for a browser that has the sheet, and for any other. */
  short: string;
  whole: string;
  sheet: string;
}

export async function withFirstFiles(markup: string, isMain: boolean, read: (path: string) => Promise<string>): Promise<FirstFiles> {
  const bootstrap = /<script src="(\/assets\/embed-bootstrap-[\w-]+\.js)"\s*><\/script>/.exec(markup);
  const short = bootstrap ? await bringIn(markup, bootstrap[0], '<script>', bootstrap[1]!, '</script>', read) : markup;
  const link = isMain ? /<link rel="stylesheet" crossorigin href="(\/assets\/[\w-]+\.css)">/.exec(short) : null;
  if (!link) return { short, whole: short, sheet: '' };
  const sheet = link[1]!;
  // Named beside its words, and never loaded: a module that needs it would bring it a second time, after the sheets of its own room.
  const known = `</style><link rel="stylesheet" disabled href="${sheet}">`;
  return { short, whole: await bringIn(short, link[0], `<style data-file="${sheet}">`, sheet, known, read), sheet };
}

async function bringIn(
  markup: string,
  place: string,
  start: string,
  file: string,
  end: string,
  read: (path: string) => Promise<string>,
): Promise<string> {
  const text = (await read(file)).trim();
  // A file that would end its own element stays a file.
  return /<\/(?:script|style)|<!--/i.test(text) ? markup : markup.replace(place, () => start + text + end);
}

export const markupFor = (asked: Asked, { short, whole, sheet }: FirstFiles): string =>
  sheet && getCookie(asked, HAS_SHEET) === sheet ? short : whole;

export const hasSheet = (sheet: string): string => `${HAS_SHEET}=${sheet}; Path=/; Max-Age=31536000; HttpOnly; SameSite=Lax`;
