// The places that somebody went through in the folder store, for the way back and forward.

export type Place = 'recents' | 'shared' | 'browse';
export interface Visit {
  place: Place;
  path: string;
}
export interface Visited {
  visits: readonly Visit[];
  /** Which of them is shown. */
  at: number;
}

const MOST = 50;

export const atTheTop = (): Visited => ({ visits: [{ place: 'browse', path: '' }], at: 0 });

export function visit({ visits, at }: Visited, next: Visit): Visited {
  const shown = visits[at]!;
  if (shown.place === next.place && shown.path === next.path) return { visits, at };
  const kept = [...visits.slice(0, at + 1), next].slice(-MOST);
  return { visits: kept, at: kept.length - 1 };
}

/** The place shown turned out to lie elsewhere. */
export const correct = ({ visits, at }: Visited, path: string): Visited => ({
  visits: visits.map((one, index) => (index === at ? { ...one, path } : one)),
  at,
});
