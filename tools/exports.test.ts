// A name is exported for others: what its own file alone uses has no `export`, and what nobody uses goes.
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path/posix';
import { expect, test } from 'vitest';
import { sourcesOf } from './sources.ts';

const EXPORT = /^export (?:declare )?(?:async )?(?:const|let|function\*?|class|interface|type) (\w+)/gm;
const LISTED = /\b(?:import|export) (?:type )?(?:\w+, )?\{([^}]*)\} from '([^']+)'/g;
const EXPORTS = /^export (?:type )?\{([^}]*)\}/gm;
const PASSED_ON = /^export (?:type )?\* from '([^']+)'/gm;
const ANY_FILE = /'([^'\s]+\.m?[tj]s)\b[^'\s]*'/g;

const texts = new Map(
  ['client', 'pages', 'platform', 'tools', 'journeys', 'bench']
    .flatMap(sourcesOf)
    .concat('vitest.config.ts')
    .filter((file) => /\.m?[tj]s$/.test(file))
    .map((file) => [file, readFileSync(file, 'utf8')]),
);
const wordsIn = (file: string): Iterable<string> => texts.get(file)?.match(/\w+/g) ?? [];
const fileOf = (name: string, from: string): string =>
  name.startsWith('#') ? join('client', name.slice(1)) : name.startsWith('.') ? join(dirname(from), name) : '';

/** The names that others take from each file, and who takes them. */
const used = new Map<string, Set<string>>();
const users = new Map<string, Set<string>>();
function use(file: string, names: Iterable<string>, by: string): void {
  for (const name of names) used.set(file, (used.get(file) ?? new Set()).add(name));
  users.set(file, (users.get(file) ?? new Set()).add(by));
}

const others: [from: string, file: string][] = [];
/** They are loaded by an address: the build makes a file of its own for pages and other programs, and the server starts threads. */
const entries = new Set<string>();
for (const [from, text] of texts) {
  const rest = text.replace(PASSED_ON, '').replace(LISTED, (_, names: string, file: string) => {
    const listed = names.split(',').map((name) => name.trim().replace(/^type (?=\w)| as .*/g, ''));
    use(fileOf(file, from), listed, from);
    return '';
  });
  if (text.includes('new URL(import.meta.url)')) entries.add(from);
  for (const [, file] of rest.matchAll(ANY_FILE)) {
    if (texts.has(file!)) entries.add(file!);
    else others.push([from, fileOf(file!, from)]);
  }
}
// What is loaded later, as by `import(…)`, lists no names: those who load it, and who let them, may mean any word of theirs.
for (const [from, file] of others) for (const by of [from, ...(users.get(from) ?? [])]) use(file, wordsIn(by), by);
for (const [from, text] of texts) for (const [, file] of text.matchAll(PASSED_ON)) use(fileOf(file!, from), used.get(from) ?? [], from);

const exportsOf = (text: string): string[] => {
  const listed = Array.from(text.matchAll(EXPORTS), ([, names]) => names!.split(',')).flat();
  const passedOn = listed.map((name) => name.trim().replace(/^type (?=\w)|.* as /g, '')).filter(Boolean);
  return [...Array.from(text.matchAll(EXPORT), ([, name]) => name!), ...passedOn];
};

test('every export is used by another file', () => {
  const unused = [...texts]
    // What declares parts of other modules must be one itself, by an import or an export.
    .filter(([file, text]) => !entries.has(file) && (!/^declare /m.test(text) || /^import /m.test(text)))
    .flatMap(([file, text]) =>
      exportsOf(text)
        .filter((name) => !used.get(file)?.has(name))
        .map((name) => `${file} exports ${name}`),
    );
  expect(unused).toEqual([]);
});
