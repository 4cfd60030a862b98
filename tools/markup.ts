// A page's markup stands in fragments: `<!-- part mail.html -->` in one is replaced by that file beside it.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

export interface Source {
  html: string;
  /** The file it came from; parts are found beside it. */
  file: string;
}

export function pageNames(): string[] {
  return readdirSync('pages', { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map((entry) => entry.name)
    .sort();
}

export const pageFile = (page: string): string => join('pages', page, 'index.html');

export function pageSource(page: string): Source {
  const file = pageFile(page);
  return { html: readFileSync(file, 'utf8'), file };
}

export function joinFragments({ html, file }: Source): string {
  return html.replace(/<!-- part (\S+) -->/g, (_, part: string) => {
    const inner = join(dirname(file), part);
    return joinFragments({ html: readFileSync(inner, 'utf8'), file: inner });
  });
}
