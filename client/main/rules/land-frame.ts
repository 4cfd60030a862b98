/** The address at which a page of the site is shown in a frame. */
export function framedAddress(path: string): string {
  const [page, fragment] = path.split('#');
  return `${withWindow(page!)}${fragment === undefined ? '' : `#${fragment}`}`;
}

export const withWindow = (address: string): string => `${address}${address.includes('?') ? '&' : '?'}window=1`;

/** Do a page's headers let it stand in a frame of this site? */
export function mayBeFramed(headers: { get(name: string): string | null }): boolean {
  const denied = /deny/i.test(headers.get('X-Frame-Options') ?? '');
  return !denied && !/frame-ancestors\s+'none'/i.test(headers.get('Content-Security-Policy') ?? '');
}
