import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, row, rows, run, type Value } from './database.ts';

/** Counts up when `searchable` folds more. */
const FOLDING = 2;

/**
 * Brings search words that were stored before they were folded as searches fold them today into that form, once a column and folding.
 * `key` names a row.
 */
export function foldStoredWords(database: Database, table: string, key: readonly string[], column = 'words'): void {
  const step = `folded ${column} of ${table}, ${FOLDING}`;
  if (row(database, 'select 1 from done_steps where step = ?', step)) return;
  inOneStep(database, () => {
    // Plain letters are the same in both.
    const others = rows<Record<string, Value>>(
      database,
      `select ${key.join(', ')} from ${table} where ${column} glob '*[^' || char(1) || '-' || char(127) || ']*'`,
    );
    const isThis = key.map((name) => `${name} = ?`).join(' and ');
    for (const one of others) {
      const at = key.map((name) => one[name]!);
      const { words } = row<{ words: string }>(database, `select ${column} as words from ${table} where ${isThis}`, ...at)!;
      const folded = searchable(words);
      if (folded !== words) run(database, `update ${table} set ${column} = ? where ${isThis}`, folded, ...at);
    }
    run(database, 'insert into done_steps values (?)', step);
  });
}
