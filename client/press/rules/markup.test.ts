import { expect, test } from 'vitest';
import type { PressArticle } from './articles.ts';
import { pressMiniCardHtml, pressReaderArticleHtml, pressReaderSourceHtml, readerPictures } from './markup.ts';

const later = 'loading="lazy" decoding="async"';

test.each([
  ['<img src="/press/media/a.webp">', `<img ${later} src="/press/media/a.webp?w=1280">`],
  ["<IMG alt='a > b' SRC='/press/media/a.webp'>", `<IMG ${later} alt='a > b' SRC='/press/media/a.webp?w=1280'>`],
  ['<img loading="eager" src="/press/media/a.webp?w=640">', '<img loading="eager" src="/press/media/a.webp?w=640">'],
  ['<img alt="now loading" src="/marketplace/a.webp">', `<img ${later} alt="now loading" src="/marketplace/a.webp">`],
  [
    '<p class="pw-pdf-fallback"><a href="/a.pdf">📄 Open PDF in a new tab: Report</a></p>',
    '<p class="pw-pdf-fallback"><a href="/a.pdf">📄 Open PDF: Report</a></p>',
  ],
  ['<p><a href="/a.pdf">Open PDF in a new tab: Report</a></p>', '<p><a href="/a.pdf">Open PDF in a new tab: Report</a></p>'],
  [undefined, ''],
])('%s is read as %s', (body, read) => expect(readerPictures(body)).toBe(read));

const article: PressArticle = {
  slug: 'a"b',
  category: 'city',
  headline: 'Salt & <b>Vinegar</b>',
  dek: "It's here",
  publishedAt: '2026-12-01T08:00:00.000Z',
  image: '',
  imageCaption: '',
  bodyHtml: '<p>Body</p>',
};

test('what people wrote never becomes markup, and only the body is taken as it comes', () => {
  const markup = pressReaderSourceHtml(article, [{ key: 'city', label: 'City & <i>land</i>' }]) + pressMiniCardHtml(article);
  expect(markup).not.toMatch(/<b>|<i>|a"b/);
  expect(markup).toContain('<p>Body</p>');
});

test('an article on a page of its own says its day and leads nowhere else', () => {
  const inPopup = pressReaderArticleHtml(article, []);
  const alone = pressReaderArticleHtml(article, [], { standalone: true });
  expect(inPopup).toContain('Open in ZUNT Press');
  expect(alone).not.toContain('Open in ZUNT Press');
  expect(alone).toContain('>2026-12-01</time>');
});
