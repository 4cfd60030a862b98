// What the launch address asks the page to show: the rooms bring the links, and say when each is served.
import { additions, type LaunchLink, reported } from '#page/add-to-page.ts';
import { type PageFlags, thisPage } from '#page/page-flags.ts';

/** The links that an address asks for, in the order in which they are served. */
export function linksOf(query: URLSearchParams, whens: readonly LaunchLink['when'][], flags: PageFlags = thisPage): LaunchLink[] {
  const links = additions().flatMap(({ launch = [] }) => launch);
  return whens.flatMap((wanted) => links.filter(({ when = 'window', asked }) => when === wanted && asked(query, flags)));
}

export async function launch(query: URLSearchParams, ...whens: NonNullable<LaunchLink['when']>[]): Promise<void> {
  for (const { to, open } of linksOf(query, whens)) await reported(to, () => open(query, thisPage));
}
