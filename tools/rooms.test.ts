// What the linter cannot say of rooms without knowing their names.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path/posix';
import { expect, test } from 'vitest';
import { sourcesOf } from './sources.ts';

/** What every page is made of. A subsystem may also answer to the marks of the main page around it. */
const COMMON = ['ui', 'windows', 'page'];

const text = (files: string[]): string => files.map((file) => readFileSync(file, 'utf8')).join('\n');
const rooms = readdirSync('client').map((name) => {
  const files = sourcesOf(join('client', name)).filter((file) => !/\.(test|fixture)\.ts$|page-ids/.test(file));
  const sheets = text(files.filter((file) => file.endsWith('.css'))).replace(/\/\*[\s\S]*?\*\/|\{[^{}]*\}/g, ' ');
  return {
    name,
    /** The classes and ids that its sheets draw. */
    drawn: new Set(Array.from(sheets.matchAll(/[.#]([a-z][\w-]*)/gi), ([, mark]) => mark!)),
    /** Every word of its markup and modules. */
    words: new Set(text(files.filter((file) => /\.(html|ts)$/.test(file))).match(/[\w-]+/g)),
  };
});

const isCommon = (mark: string): boolean =>
  rooms.some(({ name, drawn, words }) => COMMON.includes(name) && (drawn.has(mark) || words.has(mark)));
const pages = new Set(text(sourcesOf('pages').filter((file) => file.endsWith('.html'))).match(/[\w-]+/g));

test('no sheet draws the parts of another room', () => {
  const foreign = rooms.flatMap(({ name, drawn, words }) =>
    [...drawn]
      .filter((mark) => !words.has(mark) && !pages.has(mark) && !isCommon(mark))
      .flatMap((mark) => {
        const owner = rooms.find((room) => room.name !== 'main' && room.drawn.has(mark) && room.words.has(mark));
        return owner ? `${name} draws .${mark}, which belongs to ${owner.name}` : [];
      }),
  );
  expect(foreign).toEqual([]);
});

/** Parts that one room lends to others, and their marks. */
const LENT = ['zunt-pdf-page', 'liquid-drop', 'segments'];

test('a class that two rooms draw is drawn in their own panels alone', () => {
  const classesIn = (files: string[]): Set<string> => {
    const given = text(files.filter((file) => /\.(html|ts)$/.test(file))).matchAll(
      /(?:\bclass['"]?\s*[:=]\s*|classList\.\w+\()[`'"]([^`'"]*)/g,
    );
    return new Set(Array.from(given, ([, words]) => words!.split(/[\s,]+|\$\{[^}]*\}/)).flat());
  };
  const drawing = readdirSync('client')
    .filter((name) => ![...COMMON, 'main'].includes(name))
    .map((name) => {
      const files = sourcesOf(join('client', name)).filter((file) => !/\.(test|fixture)\.ts$|page-ids/.test(file));
      const sheets = text(files.filter((file) => file.endsWith('.css'))).replace(/\/\*[\s\S]*?\*\/|@[\w-]+[^{};]*;|@[^{]*\{/g, ' ');
      const selectors = sheets.split('}').flatMap((rule) => rule.split('{')[0]!.split(/,(?![^(]*\))/));
      const marks = selectors.map((selector) => Array.from(selector.matchAll(/[.#]([a-z][\w-]*)/gi), ([, mark]) => mark!));
      return { name, classes: classesIn(files), marks: marks.filter((all) => all.length > 0) };
    });
  const reaching = drawing.flatMap((room) =>
    room.marks.flatMap((marks) => {
      const own = marks.filter((mark) => !isCommon(mark) && !mark.startsWith('is-') && !LENT.includes(mark));
      const other = drawing.find(
        (one) => one !== room && own.every((mark) => one.classes.has(mark) && one.marks.some((drawn) => drawn.includes(mark))),
      );
      return own.length > 0 && other ? `${room.name} draws .${own.join(' .')} also in ${other.name}` : [];
    }),
  );
  expect([...new Set(reaching)]).toEqual([]);
});

test.each([
  ['installWindows()', '/desk/desk.css'],
  ['src="/press-widget"', '/press-widget.css'],
])('every page with %s has the sheet for what opens there', (opener, sheet) => {
  const without = readdirSync('pages').filter((name) => {
    const files = existsSync(`pages/${name}/index.html`) ? sourcesOf(`pages/${name}`) : [];
    const isSheet = (file: string): boolean => file.endsWith('.css');
    return text(files.filter((file) => /\.(ts|html)$/.test(file))).includes(opener) && !text(files.filter(isSheet)).includes(sheet);
  });
  expect(without).toEqual([]);
});

test('no module reaches into another room by a relative path', () => {
  const outside = sourcesOf('client')
    .filter((file) => file.endsWith('.ts') && !/\.(test|fixture)\.ts$/.test(file))
    .flatMap((file) => {
      const [, room] = file.split('/');
      return Array.from(readFileSync(file, 'utf8').matchAll(/(?:from |import\(?\s*)'(\.[^']+)'/g), ([, path]) => path!)
        .filter((path) => !normalize(join(dirname(file), path)).startsWith(`client/${room}/`))
        .map((path) => `${file} names ${path}`);
    });
  expect(outside).toEqual([]);
});

/** They know each other since before there was a rule. */
const KNOWN_PAIRS = ['identity and mail'];

test('no two rooms of the server import each other', () => {
  const imports = new Set(
    sourcesOf('platform/server')
      .filter((file) => file.endsWith('.ts') && !/\.(test|fixture)\.ts$/.test(file) && file.split('/').length > 3)
      .flatMap((file) =>
        Array.from(readFileSync(file, 'utf8').matchAll(/from '(\.[^']+)'/g), ([, path]) => {
          const [, , room] = normalize(join(dirname(file), path!)).split('/');
          return `${file.split('/')[2]} ${room}`;
        }),
      ),
  );
  const pairs = [...imports].flatMap((pair) => {
    const [one, other] = pair.split(' ') as [string, string];
    return one < other && imports.has(`${other} ${one}`) ? [`${one} and ${other}`] : [];
  });
  expect(pairs.filter((pair) => !KNOWN_PAIRS.includes(pair))).toEqual([]);
});
