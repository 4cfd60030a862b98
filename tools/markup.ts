import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { joinMarkup, type Source } from './join-markup.ts';

export function pageNames(): string[] {
  return readdirSync('pages', { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map((entry) => entry.name)
    .sort();
}

export const pageFile = (page: string): string => `pages/${page}/index.html`;

export function pageSource(page: string): Source {
  const file = pageFile(page);
  return { html: readFileSync(file, 'utf8'), file };
}

/** A page with its fragments; `file` may be a whole path. */
export const joinFragments = ({ html, file }: Source): string =>
  joinMarkup({ html, file: relative('.', file) }, (path) => (existsSync(path) ? readFileSync(path, 'utf8') : undefined));
