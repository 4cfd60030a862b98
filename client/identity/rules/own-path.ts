const HERE = 'https://here.invalid';

/** An address to go to next, when it is a path of the own site. Whoever sends a link can write anything there. */
export function ownPath(next: string | null | undefined): string | undefined {
  if (!next?.startsWith('/') || !URL.canParse(next, HERE)) return undefined;
  const { origin, pathname, search, hash } = new URL(next, HERE);
  // "/.//elsewhere" tidies up into an address of another site.
  return origin === HERE && !pathname.startsWith('//') ? pathname + search + hash : undefined;
}
