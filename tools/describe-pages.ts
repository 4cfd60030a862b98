// Writes down what the markup holds, so that the compiler knows it: the ids of every page with their elements' types, and the
// names of the icon set. A module that asks for an id its page does not have fails to compile.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { iconNames } from './icons.ts';
import { joinFragments, pageNames, pageSource } from './markup.ts';

const TAG = /<([a-zA-Z][\w-]*)((?:\s+[^\s"'<>/=]+(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>]+))?)*)\s*\/?>/g;
const SVG = new Set(['svg', 'symbol', 'path', 'g', 'circle', 'rect', 'use', 'linearGradient', 'radialGradient']);

function idsOf(page: string): Map<string, string> {
  const ids = new Map<string, string>();
  for (const [, tag, attributes] of joinFragments(pageSource(page)).matchAll(TAG)) {
    const id = /\sid\s*=\s*"([^"]+)"/.exec(attributes ?? '')?.[1];
    if (!id) continue;
    if (ids.has(id)) throw new Error(`The page "${page}" has two elements with the id "${id}".`);
    ids.set(id, tag!);
  }
  return ids;
}

function elementType(tag: string): string {
  return SVG.has(tag) ? `SVGElementTagNameMap['${tag}']` : tag.includes('-') ? 'HTMLElement' : `HTMLElementTagNameMap['${tag}']`;
}

function writeWhenChanged(path: string, text: string): void {
  mkdirSync(dirname(path), { recursive: true });
  try {
    if (readFileSync(path, 'utf8') === text) return;
  } catch {
    // There is none yet.
  }
  writeFileSync(path, text);
}

export function describePages(): void {
  const pages = pageNames().map((page) => {
    const rows = [...idsOf(page)].map(([id, tag]) => `    '${id}': ${elementType(tag)};`);
    return `  '${page}': {\n${rows.join('\n')}\n  };`;
  });
  writeWhenChanged(
    'client/page/page-ids.ts',
    `/** The elements with an id, page by page. */\nexport interface PageIds {\n${pages.join('\n')}\n}\n`,
  );
  const names = iconNames().map((name) => `  | '${name}'`);
  writeWhenChanged('client/ui/icon-names.ts', `/** The symbols that a page can show. */\nexport type IconName =\n${names.join('\n')};\n`);
}
