import type { Asked } from '../platform.ts';

/**
 * The address at which somebody opened the site, such as `https://name`. Behind a proxy the request itself tells only how the proxy asked.
 * Writes name it in their `Origin`; a question does so by the page that it comes from, or by what the proxy passes on.
 */
export function openedAt({ req }: Asked): string {
  const asked = new URL(req.url);
  for (const given of [req.header('Origin'), req.header('Referer')])
    if (given && URL.canParse(given) && new URL(given).host === asked.host && /^https?:/.test(given)) return new URL(given).origin;
  const [scheme = ''] = (req.header('X-Forwarded-Proto') ?? '').split(',');
  if (['http', 'https'].includes(scheme.trim())) asked.protocol = `${scheme.trim()}:`;
  return asked.origin;
}
