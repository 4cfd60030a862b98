import { describe, expect, test } from 'vitest';
import { withOutsideIds } from './outside-ids.ts';
import {
  FORWARDED_IMAGE_SRC_PATTERN,
  FORWARDED_MAX_BODY_CHARACTERS,
  FORWARDED_MAX_HTML_CHARACTERS,
  plainTextToRichHtml,
  richHtmlToMailPlain,
  type SanitizeOptions,
  sanitizeRichText,
} from './sanitise.ts';

const PNG = 'data:image/png;base64,iVBORw0KGgo=';
const quoted: SanitizeOptions = {
  allowEmpty: true,
  maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
  maxBodyCharacters: FORWARDED_MAX_BODY_CHARACTERS,
  imageSrcPattern: FORWARDED_IMAGE_SRC_PATTERN,
};
const html = (raw: string, options: SanitizeOptions = { allowEmpty: true }): string => sanitizeRichText(raw, '', options).html;

test.each([
  ['<p>a<script>b</script>c</p>', '<p>ac</p>', 'ac'],
  ['<b>1<i>2</b>3</i>', '<b>1<i>2</i></b>3', '123'],
  ['<a href="javascript:x()">go</a>', '<a>go</a>', 'go'],
  ['5 < 6 & 7 &copy;', '5 &lt; 6 &amp; 7 &amp;copy;', '5 < 6 & 7 &copy;'],
  [
    '<span style="font-family:&quot;Times New Roman&quot;,serif;font-size:7px;color:Red;width:601px">x</span>',
    '<span style="font-family:&quot;Times New Roman&quot;,Times,serif;color:red">x</span>',
    'x',
  ],
  ['<p><img src="/assets/x.png" alt="X"/>t</p>', '<p><img src="https://zunt.example/assets/x.png" alt="X">t</p>', 't'],
  ['<ul><li>One</li><li>Two</li></ul>', '<ul><li>One</li><li>Two</li></ul>', '• One\n• Two'],
  ['<div>One</div><div><br></div><div>&nbsp;</div><div>Two&#33;</div>', undefined, 'One\n\nTwo!'],
])('%s', (raw, markup, plain) => {
  expect(sanitizeRichText(raw)).toEqual({ html: markup ?? raw, plain });
});

describe('elements', () => {
  test.each([
    ['what is left open is closed, what was never open is dropped', '<p>a<b>b</i></div>', '<p>a<b>b</b></p>'],
    ['the words of unknown elements stay', '<article><o:p>a</o:p><form>b</form></article>', 'ab'],
    ['an embed without an end takes the rest along', 'a<embed src=x>b<p>c</p>', 'a'],
    ['each blocked element ends by itself', 'a<svg><style></svg>b</style>c', 'ac'],
    ['comments and declarations go', '<!doctype html><?xml?><!-- <b> -->a<!--b', 'a'],
    ['a ">" in quotes ends no tag', `<p title="a>b" id='x'>c</p>`, '<p id="x">c</p>'],
    ['a tag without an end is text', 'a <b title="x>y', 'a &lt;b title="x&gt;y'],
    ['control characters go, line ends stay', '\u0000a\u0008\u007f\tb\r\n', 'a\tb\r\n'],
    ['a refused picture goes, a refused film leaves its words', '<img src=x alt=a><video src=x>words</video>', 'words'],
  ])('%s', (_, raw, expected) => expect(html(raw)).toBe(expected));
});

describe('attributes', () => {
  test.each([
    ['<p onclick="x()" OnLoad=x ID=a1 dir=RTL class=big align="Center">', '<p dir="rtl" id="a1" align="center"></p>'],
    [
      '<a id="1" href=" HTTPS://a.example/?b=1&amp;c=2 ">',
      '<a href="HTTPS://a.example/?b=1&amp;c=2" target="_blank" rel="noopener noreferrer"></a>',
    ],
    ['<a href="&#106;avascript:x()">', '<a></a>'],
    ['<a href="#part" href="/">', '<a></a>'],
    ['<font face="\'Courier New\', x" size=8 color="#FFF">', '<font face="Courier New" color="#fff"></font>'],
    ['<table width=601><td width="40" valign="TOP">', '<table><td width="40" valign="top"></td></table>'],
    ['<ol start=0><ol start=12 align=left>', '<ol><ol align="left" start="12"></ol></ol>'],
    [
      `<img src="${PNG}" alt='"><script>' data-zunt-attachment="A&amp;B.pdf">`,
      `<img src="${PNG}" alt="&quot;&gt;&lt;script&gt;" data-zunt-attachment="A&amp;B.pdf"></img>`,
    ],
    ['<iframe src="https://a.example">', ''],
  ])('%s', (raw, expected) => expect(html(raw)).toBe(expected));

  test.each([
    ['https://any.example/a.png', false, true],
    ['https://zunt.example/assets/a.png', true, true],
    ['https://zunt.example.evil.example/assets/a.png', false, true],
    ['/assets/a.png', true, false],
    ['cid:quorlen-signature-artwork', true, false],
    [PNG, true, true],
    ['data:image/svg+xml;base64,AAAA', false, false],
    [`${PNG}" onerror="x`, false, false],
  ])('the picture %s: mail %s, quote %s', (source, inMail, inQuote) => {
    const raw = `<img src='${source}'>`;
    expect([html(raw) !== '', html(raw, quoted) !== '']).toEqual([inMail, inQuote]);
  });

  test('articles may show the frames, classes and widths that their options name', () => {
    const article: SanitizeOptions = {
      allowEmpty: true,
      imageSrcPattern: /^https:/,
      imageClasses: new Set(['wide']),
      blockClasses: new Set(['lead']),
      preserveOversizedWidth: true,
      iframeSrcPatterns: [{ pattern: /^https:\/\/film\.example\//, allow: 'fullscreen', allowFullscreen: true }],
    };
    expect(html('<p class=lead><video class=wide src=https://a.example/v style="width:0900px">', article)).toBe(
      '<p class="lead"><video style="width:900px" class="wide" src="https://a.example/v" controls playsinline></video></p>',
    );
    expect(html('<iframe title=x allow=camera style="width:1px" src="https://film.example/1">', article)).toBe(
      '<iframe src="https://film.example/1" title="Embedded content" loading="lazy" referrerpolicy="strict-origin-when-cross-origin" allow="fullscreen" allowfullscreen></iframe>',
    );
  });
});

describe('styles', () => {
  const style = (value: string, options?: SanitizeOptions): string =>
    /style="(.*?)"/.exec(html(`<p style="${value}">`, { allowEmpty: true, ...options }))?.[1] ?? '';

  test.each([
    ['WIDTH: 0600px ; height:601px', 'width:600px', 'width:600px;height:601px'],
    ['width:50%;width:101%;width:05%', 'width:50%', 'width:50%'],
    ['font-size:12.50PX;font-size:49px;font-size:5pt', 'font-size:12.5px', 'font-size:12.5px'],
    ['font-size:7px;font-size:0.8em', '', 'font-size:7px;font-size:0.8em'],
    ['line-height:1.15;line-height:1.4', 'line-height:1.15', 'line-height:1.15;line-height:1.4'],
    ['margin:0 AUTO 12px;margin:100px;padding:auto', 'margin:0 auto 12px', 'margin:0 auto 12px;margin:100px'],
    ['letter-spacing:-5.5px;letter-spacing:-.5px;letter-spacing:-0.5px', '', 'letter-spacing:-0.5px'],
    ['color:rgb( 1 , 2,3, .5);color:#ffff;color:constructor', 'color:rgb( 1 , 2,3, .5)', 'color:rgb( 1 , 2,3, .5)'],
    ['border-left:2px  solid Red;white-space:NOWRAP', 'border-left:2px  solid red', 'border-left:2px  solid red'],
    ['position:fixed;background:url(https://a.example);color:red}', '', ''],
    ['font-family:constructor;font-family:ARIAL, x', 'font-family:Arial', 'font-family:Arial'],
  ])('%s', (value, written, inSignature) => {
    expect([style(value), style(value, { signatureStyleMode: true })]).toEqual([written, inSignature]);
  });
});

test('words stand in for HTML that has none, and lengths are kept to', () => {
  expect(sanitizeRichText(null, ' One\r\n\r\nTwo\n& three ')).toEqual({
    html: '<p>One</p><p>Two<br>&amp; three</p>',
    plain: 'One\n\nTwo\n& three',
  });
  expect(sanitizeRichText(`<img src="${PNG}">`, 'Words').html).toBe('<p>Words</p>');
  expect(sanitizeRichText(`<img src="${PNG}"/>`, '', { allowEmpty: true })).toEqual({ html: `<img src="${PNG}">`, plain: '' });
  expect(sanitizeRichText('a'.repeat(30_000)).plain).toHaveLength(30_000);
  expect(() => sanitizeRichText('a'.repeat(30_001))).toThrow('Message must contain 1-30,000 characters');
  expect(() => sanitizeRichText(`<img src="${PNG}">`)).toThrow('Message must contain 1-30,000 characters');
  expect(() => sanitizeRichText('ab', '', { maxBodyCharacters: 1 })).toThrow('Message must contain 1-1 characters');
  expect(() => sanitizeRichText('a'.repeat(150_001))).toThrow('Formatted message is too large');
});

test.each([
  ['<p>See <img src="x" alt="Plan &amp; roof"> and <img src="x"></p>', 'See  [Plan & roof]  and  [Picture]'],
  ['<a href="https://a.example/">https://a.example</a> <a href="mailto:a@b.example">a@b.example</a>', 'https://a.example a@b.example'],
  ['<a href="https://a.example/?b=1&amp;c=2"><b>Book</b></a> <a href="tel:1">call</a>', 'Book (https://a.example/?b=1&c=2) call'],
])('the plain side of a mail: %s', (markup, plain) => expect(richHtmlToMailPlain(markup)).toBe(plain));

test('a mail cannot take the ids of the page', () => {
  const raw =
    '<p id="toastRegion">id="a" <a href="#toastRegion">up</a> <a href="#">top</a></p><img src="https://a.example" alt="x id=" id="zuntDesktop"/>';
  const moved = withOutsideIds(html(raw, quoted));
  expect(moved).toContain('<p id="from-mail-toastRegion">id="a" <a href="#from-mail-toastRegion"');
  expect(moved).toContain('<a href="#" ');
  expect(moved).toContain('<img id="from-mail-zuntDesktop" src="https://a.example" alt="x id=">');
  expect(withOutsideIds(moved)).toBe(moved);
});

// Work that grows with the square of the length would not end in time.
test.each([
  '<',
  '<b>',
  '</b>',
  '<!--',
  '<a/>',
  '<svg></math>',
  '<i></b>',
  ' ',
  '\n ',
  '/',
  '&#0',
  '<p a="',
  `<p '"`,
  '<li',
  '<a href="https://a.example">',
])('a long run of %j takes no time', (unit) => {
  const raw = unit.repeat(150_000 / unit.length);
  for (const text of [raw, `<p ${raw}>`, `<p style="margin:${raw}x">`, `x${raw}x`, `<a href="https:${raw}x">${raw}x</a>`]) {
    const markup = html(text, { ...quoted, maxBodyCharacters: Number.POSITIVE_INFINITY });
    richHtmlToMailPlain(markup);
    richHtmlToMailPlain(text);
    withOutsideIds(text);
    plainTextToRichHtml(text);
  }
});
