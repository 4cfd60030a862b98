// Whom somebody means who types a name into a search and goes on: by Enter the first one found (`namedFirst`), by Tab only whom that name
// means alone (`meantBy`), and by a press elsewhere only whose whole name it is (`onlyOne(namedAs(…))`). Where one of several is taken for
// good, such as for a mailbox, or written to, Enter leads to those of that name instead.
import { searchable } from './searchable.ts';

interface Named {
  name: string;
}

/** Those of the very name that was typed. */
export function namedAs<One extends Named>(typed: string, found: readonly One[]): One[] {
  const wanted = searchable(typed.trim());
  return wanted ? found.filter(({ name }) => searchable(name) === wanted) : [];
}

/** Those of the very name that was typed, before whoever else was found. */
export function namedFirst<One extends Named>(typed: string, found: readonly One[]): One[] {
  const named = namedAs(typed, found);
  return [...named, ...found.filter((one) => !named.includes(one))];
}

/** Of several it is nobody. */
export const onlyOne = <One>([one, another]: readonly One[]): One | undefined => (another === undefined ? one : undefined);

/** The only one of the name that was typed, or else the only one found. */
export function meantBy<One extends Named>(typed: string, found: readonly One[]): One | undefined {
  const named = namedAs(typed, found);
  return typed.trim() ? onlyOne(named.length > 0 ? named : found) : undefined;
}
