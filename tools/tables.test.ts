// Each table of the server belongs to the room that makes it. Others ask that room's functions, so that it can change what it keeps.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { sourcesOf } from './sources.ts';

/** Who signs people in keeps them, on the ground that every room stands on. */
const OF_IDENTITY = ['people', 'sessions'];
const STEPS = /[tT]ables\w* = (?:\[[\s\S]*?\n\]|`[\s\S]*?`|'[^'\n]*'|\[[^\n]*\]);/g;
const sources = sourcesOf('platform/server')
  .filter((file) => file.endsWith('.ts') && !/\.(test|fixture)\.ts$/.test(file))
  .map((file) => ({ room: file.split('/')[2]!, text: readFileSync(file, 'utf8') }));
const ownerOf = new Map<string, string>();
for (const { room, text } of sources)
  for (const [, table] of text.matchAll(/create table (?:if not exists )?(\w+) \(/g)) ownerOf.set(table!, room);
for (const table of OF_IDENTITY) ownerOf.set(table, 'identity');

test('no room reads or writes the tables of another', () => {
  expect(ownerOf.size).toBeGreaterThan(50);
  const foreign = sources.flatMap(({ room, text }) =>
    // A step that has landed stays as it was.
    Array.from(text.replace(STEPS, '').matchAll(/(?:select|insert|update|delete|from|join)\b[^;`']*/g), ([sql]) => sql)
      .flatMap((sql) => Array.from(sql.matchAll(/\b(?:from|join|into|update) (\w+)/g), ([, table]) => table!))
      .filter((table) => ownerOf.has(table) && ownerOf.get(table) !== room && !(room === 'base' && OF_IDENTITY.includes(table)))
      .map((table) => `${room} reads ${table}`),
  );
  expect([...new Set(foreign)]).toEqual([]);
});
