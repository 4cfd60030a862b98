// Writes down what the markup holds, so that the compiler knows it: the ids of every page and room with their elements' types, and the
// names of the icon set. A module that asks for an id its room does not have fails to compile. Joins the rooms' own windows as well.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { iconNames } from './icons.ts';
import { joinFragments, pageNames, pageSource } from './markup.ts';
import { sourcesOf } from './sources.ts';

const TAG = /<([a-zA-Z][\w-]*)((?:\s+[^\s"'<>/=]+(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>]+))?)*)\s*\/?>/g;
const SVG = new Set(['svg', 'symbol', 'path', 'g', 'circle', 'rect', 'use', 'linearGradient', 'radialGradient']);

function idsIn(markup: string, where: string): Map<string, string> {
  const ids = new Map<string, string>();
  for (const [, tag, attributes] of markup.matchAll(TAG)) {
    const id = /\sid\s*=\s*"([^"]+)"/.exec(attributes ?? '')?.[1];
    if (!id) continue;
    if (ids.has(id)) throw new Error(`${where} has two elements with the id "${id}".`);
    ids.set(id, tag!);
  }
  return ids;
}

/** The ids of a room's own fragments: what the `.html` files of `client/mail/` hold belongs to the mail. */
function roomMarkup(): [room: string, markup: string][] {
  const rooms = readdirSync('client', { withFileTypes: true }).filter((entry) => entry.isDirectory());
  return rooms
    .map(({ name }): [string, string] => {
      const fragments = sourcesOf(join('client', name)).filter((file) => file.endsWith('.html'));
      return [name, fragments.map((file) => readFileSync(file, 'utf8')).join('')];
    })
    .filter(([, markup]) => markup !== '')
    .sort(([one], [other]) => (one < other ? -1 : 1));
}

const record = (name: string, ids: Map<string, string>): string =>
  `  '${name}': {\n${[...ids].map(([id, tag]) => `    '${id}': ${elementType(tag)};\n`).join('')}  };\n`;

function elementType(tag: string): string {
  return SVG.has(tag) ? `SVGElementTagNameMap['${tag}']` : tag.includes('-') ? 'HTMLElement' : `HTMLElementTagNameMap['${tag}']`;
}

const variable = (room: string): string => room.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase());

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
  const pages = pageNames().map((page) => record(page, idsIn(joinFragments(pageSource(page)), `The page "${page}"`)));
  const rooms = roomMarkup().map(([room, markup]) => record(room, idsIn(markup, `The room "${room}"`)));
  writeWhenChanged(
    'client/page/page-ids.ts',
    `/** The elements with an id, page by page. */\nexport interface PageIds {\n${pages.join('')}}\n
/** The elements with an id, by the room whose markup they stand in. */\nexport interface RoomIds {\n${rooms.join('')}}\n`,
  );
  const withWindows = readdirSync('client').filter((room) => existsSync(join('client', room, 'rules/own-windows.ts')));
  writeWhenChanged(
    'client/page/rules/room-windows.ts',
    `${withWindows.map((room) => `import { ownWindows as ${variable(room)} } from '#${room}/rules/own-windows.ts';\n`).join('')}
/** The windows of their own that each room offers. */\nexport const ROOM_WINDOWS = { ${withWindows.map((room) => (room === variable(room) ? room : `'${room}': ${variable(room)}`)).join(', ')} };\n`,
  );
  const withState = readdirSync('client').filter((room) => room !== 'page' && existsSync(join('client', room, 'state.ts')));
  writeWhenChanged(
    'client/page/room-states.ts',
    `// The first values of what the rooms share, so that a page without one of them reads it as empty.\nimport './people/person.ts';\n${withState
      .map((room) => `import '#${room}/state.ts';\n`)
      .join('')}`,
  );
  const names = iconNames().map((name) => `  | '${name}'`);
  writeWhenChanged('client/ui/icon-names.ts', `/** The symbols that a page can show. */\nexport type IconName =\n${names.join('\n')};\n`);
}
