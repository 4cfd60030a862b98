// One icon set for the whole product: the drawn set of the `lucide` project, with the product's own names for some of them.
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';

const SET = 'node_modules/lucide-static/icons';
/** The product's own names for pictures of the set. */
const NAMES = {
  grid: 'layout-grid',
  domain: 'building-2',
  compose: 'square-pen',
  spark: 'sparkles',
  chat: 'messages-square',
  file: 'file-text',
};

const files = new Map<string, string>();
for (const file of readdirSync(SET)) if (file.endsWith('.svg')) files.set(`i-${basename(file, '.svg')}`, join(SET, file));
for (const [name, picture] of Object.entries(NAMES)) files.set(`i-${name}`, join(SET, `${picture}.svg`));

export const iconNames = (): string[] => [...files.keys()].sort();

/** The names of the set that a text mentions, in scripts, sheets or markup. */
export function iconsIn(text: string): string[] {
  return (text.match(/\bi-[a-z0-9]+(?:-[a-z0-9]+)*/g) ?? []).filter((name) => files.has(name));
}

function symbol(name: string): string {
  const picture = readFileSync(files.get(name)!, 'utf8');
  const inner = /<svg[^>]*>([\s\S]*)<\/svg>/.exec(picture)?.[1] ?? '';
  return `<symbol id="${name}" viewBox="0 0 24 24">${inner.replace(/\s+/g, ' ').replace(/> </g, '><').replaceAll(' />', '/>').trim()}</symbol>`;
}

/** The symbols that a page carries; `icon('i-mail')` and `<use href="#i-mail"/>` point at them. */
export function symbolSheet(names: Iterable<string>): string {
  return `<svg id="iconSymbols" style="display:none">${[...new Set(names)].sort().map(symbol).join('')}</svg>`;
}
