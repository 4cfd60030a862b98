import { joinMarkup } from '../../tools/join-markup.ts';
import { roomFinder } from './dom.ts';
import type { Find } from './find.ts';
import type { PageIds } from './page-ids.ts';

const sources = import.meta.glob<string>(['/pages/main/*', '/pages/*.html', '/client/**/*.html'], {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** The main page's markup, for tests. */
export function mainPage(): string {
  const html = joinMarkup({ html: sources['/pages/main/index.html']!, file: 'pages/main/index.html' }, (path) => sources[`/${path}`]);
  // Scripts of the page would not run here.
  return new DOMParser().parseFromString(html, 'text/html').body.innerHTML.replace(/<script[\s\S]*?<\/script>/g, '');
}

/** Finds any element of the page, whosesoever it is. */
export const $: Find<PageIds['main']> = roomFinder<'page'>() as unknown as Find<PageIds['main']>;
