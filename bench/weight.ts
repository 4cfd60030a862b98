/*
 * Adds up the compressed size of what a built page loads at its start and sets a budget beside
 * each kind. Files are found by following the manifest from the page's HTML entry. Scripts and
 * sheets are weighed by their existing `.br` files, while the markup is compressed here. Comparing
 * weight with budget is left to the caller.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';

/** What the main page may weigh until it shows its mail list, in kB as sent. */
const BUDGET = { script: 95, style: 15, markup: 25 };

interface Chunk {
  file: string;
  css?: string[];
  /**
   * Keys of the manifest, not file names; each must have an entry there.
   */
  imports?: string[];
}

/** The scripts and sheets that a page loads before it can show anything. */
function firstFiles(folder: string, page: string): { scripts: Set<string>; sheets: Set<string> } {
  const manifest = JSON.parse(readFileSync(join(folder, 'manifests', `${page}.json`), 'utf8')) as Record<string, Chunk>;
  const scripts = new Set<string>();
  const sheets = new Set<string>();
  const add = (name: string): void => {
    const { file, css = [], imports = [] } = manifest[name]!;
    // Ends circular imports and spares a shared chunk a second walk.
    if (scripts.has(file)) return;
    scripts.add(file);
    for (const sheet of css) sheets.add(sheet);
    imports.forEach(add);
  };
  add(`pages/${page}/index.html`);
  const bootstrap = JSON.parse(readFileSync(join(folder, 'fixed.json'), 'utf8'))['/embed-bootstrap'].script as string;
  // Without its first character `/a.js` becomes `a.js`, a path from the folder like the others in
  // the set.
  if (page === 'main') scripts.add(bootstrap.slice(1));
  return { scripts, sheets };
}

export function pageWeight(folder: string, page: string): { kind: keyof typeof BUDGET; weight: number; budget: number }[] {
  const { scripts, sheets } = firstFiles(folder, page);
  // Bytes divided by 1000; a file without its `.br` neighbour makes the reading throw.
  const packed = (files: Iterable<string>): number =>
    [...files].reduce((sum, file) => sum + readFileSync(join(folder, `${file}.br`)).length, 0) / 1000;
  const markup = brotliCompressSync(readFileSync(join(folder, 'pages', page, 'index.html'))).length / 1000;
  return [
    { kind: 'script', weight: packed(scripts), budget: BUDGET.script },
    { kind: 'style', weight: packed(sheets), budget: BUDGET.style },
    { kind: 'markup', weight: markup, budget: BUDGET.markup },
  ];
}
