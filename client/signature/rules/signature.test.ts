import { expect, test } from 'vitest';
import { signatureHtml, websiteLineHtml } from './block.ts';
import { normalizedDraft, occupationHtml, type SignatureDraft, signaturePlain } from './draft.ts';

const draft = (kept: Partial<Record<keyof SignatureDraft, unknown>> = {}, account = { name: 'Anna Berg', email: 'anna@zunt.example' }) =>
  normalizedDraft(kept, account, (markup) => markup);

test('an empty record takes its person and the usual looks', () => {
  expect(draft({ name: '', email: 'old@x.example' })).toMatchObject({
    scaleVersion: 6,
    label: 'Standard signature',
    name: 'Anna Berg',
    email: 'anna@zunt.example',
    textHtml: '<div><br></div>',
    image: '',
    imageAspect: 521 / 563,
    imageSize: 74,
    fontSize: 8.4,
    color: '#211a54',
    websiteLines: [expect.any(String), expect.any(String)],
  });
});

test.each([
  // version, artwork, text: what is read
  [1, 104, 8, 74, 8.4],
  [2, 80.5, 5.5, 80.5, 8.4],
  [3, 500, 11, 190, 8.4],
  [3, null, 13, 74, 13],
  [4, 74, 15, 74, 8.4],
  [5, 74, 15, 74, 15],
  [5, 74, 12, 74, 8.4],
  [6, 74, 12, 74, 12],
  [6, 74, 30, 74, 22],
  [undefined, undefined, undefined, 74, 8.4],
])('sizes of scale %s: artwork %s, text %s', (scaleVersion, imageSize, fontSize, artwork, text) => {
  expect(draft({ scaleVersion, imageSize, fontSize })).toMatchObject({ imageSize: artwork, fontSize: text });
});

test('what does not fit a field takes its default', () => {
  const odd = { color: 'red', image: 'data:image/svg+xml;base64,AA', imageAspect: -1, websiteLines: ['', 'a\tb', 'third'] };
  expect(draft(odd)).toMatchObject({ color: '#211a54', image: '', imageAspect: 521 / 563, websiteLines: ['', 'a b'] });
});

test.each([
  [74, 8.4, ['width:312px;width:61.904761904761905em', 'width:51.6px;width:10.238095238095239em', 'width:260.4px', 'height="41"']],
  [100, 12, ['font-size:7.2px', 'width:67.2px;width:9.333333333333334em', 'width:244.8px;width:34em', 'width:60px', 'height="56"']],
])('a block with artwork %s and text %s', (imageSize, fontSize, parts) => {
  const html = signatureHtml(draft({ scaleVersion: 6, imageSize, fontSize }));
  for (const part of parts) expect(html).toContain(part);
});

test('the mail brings the standard artwork; a picture of one’s own stands in both forms', () => {
  expect(signatureHtml(draft(), true)).toContain('src="cid:quorlen-signature-artwork"');
  expect(signatureHtml(draft())).toContain('src="/assets/QUORLEN_Signature.png');
  const own = draft({ image: 'data:image/png;base64,AA' });
  expect(signatureHtml(own, true)).toBe(signatureHtml(own));
});

test('people’s words never become markup', () => {
  const html = signatureHtml(draft({ name: '<img src=x>', phone: '+43 (1) "5"', websiteLines: ['www.x.example/a"b | <b>Vienna</b>'] }));
  expect(html).not.toMatch(/<img src=x|<b>/);
  expect(html).toContain('href="tel:+4315"');
  for (const phone of ['+43 (0)660 123', '+43 660 123']) expect(signatureHtml(draft({ phone }))).toContain('href="tel:+43660123"');
  expect(signatureHtml(draft({ phone: '(0)660 123' }))).toContain('href="tel:0660123"');
  expect(html).toContain('href="https://www.x.example/a&quot;b"');
  expect(occupationHtml('a<b>\r\n\nc')).toBe('<div>a&lt;b&gt;</div><div>c</div>');
  expect(websiteLineHtml('www.x.example | Vienna', '#000000')).toMatch(
    /^<a href="https:\/\/www\.x\.example"[^>]+>www\.x\.example<\/a> \| Vienna$/,
  );
});

test('an empty field in the middle leaves its line', () => {
  const said = signaturePlain(draft({ occupation: 'Director\nBerg PLC', websiteLines: ['', 'x.example'] }));
  expect(said.split('\n')).toEqual(['Anna Berg', 'Director', 'Berg PLC', '', 'anna@zunt.example', 'x.example']);
});
