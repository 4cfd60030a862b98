import { readFileSync } from 'node:fs';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { run } from '../base/data/database.ts';
import { keepBytes } from '../base/files/kept-files.ts';
import { type Answer, testPlatform, type Visitor } from '../platform.fixture.ts';
import { bareEarlierPictures } from './pictures.ts';

const { platform, signedIn, visitor } = testPlatform();
const seller = await signedIn('seller@zunt.example');
const API = '/marketplace/api/shop-editor/elena-rossi';
const SHOP = '/marketplace/shop/elena-rossi';

const put = (path: string, body: unknown, by: Visitor = seller): Promise<Answer> => by.post(API + path, body, {}, 'PUT');
const send = (path: string, bytes: BlobPart, type = 'application/octet-stream'): Promise<Answer> =>
  seller.post(API + path, new Blob([bytes]), { 'Content-Type': type });

test('a shop is its keepers’ own', async () => {
  const stranger = await signedIn('second@zunt.example');
  for (const who of [stranger, visitor()]) {
    expect((await who.get(API)).status).toBeGreaterThanOrEqual(400);
    expect((await put('', { page: { background: '', blocks: [] } }, who)).status).toBeGreaterThanOrEqual(400);
    expect((await who.get('/marketplace/shop-editor/elena-rossi', { Accept: 'text/html' })).status).toBeGreaterThan(300);
  }
  expect((await seller.get(API)).body.draft.blocks.length).toBeGreaterThan(10);
  const wayTo = async (who: Visitor) => (await who.get('/my-shop', { Accept: 'text/html' })).headers.get('Location');
  expect([await wayTo(seller), await wayTo(visitor())]).toEqual([
    '/marketplace/shop-editor/elena-rossi',
    '/register?next=%2Fmy-shop#login',
  ]);
});

test('whoever chooses a plan gets one empty shop of their own, also who helps in another', async () => {
  const way = async (who: Visitor) => (await who.get('/my-shop', { Accept: 'text/html' })).headers.get('Location');
  for (const [email, before, after] of [
    ['second@zunt.example', null, 'jonas-weber'],
    ['member@zunt.example', 'elena-rossi', 'anna-berg'],
  ] as const) {
    const who = await signedIn(email);
    expect(await way(who)).toBe(before && `/marketplace/shop-editor/${before}`);
    for (const period of ['month', 'year'])
      expect((await who.post('/api/vendor-membership/mine/own/plan', { plan: 'studio', period }, {}, 'PUT')).status).toBe(200);
    expect(await way(who)).toBe(`/marketplace/shop-editor/${after}`);
    expect((await who.get(`/marketplace/api/shop-editor/${after}`)).body).toMatchObject({ draft: { blocks: [] }, live: null, pages: [] });
  }
});

test('visitors see what is live, and the seller’s draft is theirs alone', async () => {
  const { body } = await seller.get(API);
  const blocks = body.draft.blocks.map((block: { text?: string }) => ({ ...block, ...(block.text && { text: '<b>Secret</b> plans' }) }));
  await put('', { page: { ...body.draft, blocks } });
  const seen = async (who: Visitor) => (await who.get(`${SHOP}?preview=draft`)).body as string;
  expect(await seen(seller)).toContain('&#60;b&#62;Secret');
  expect(await seen(visitor())).not.toContain('Secret');

  await seller.post(`${API}/live`, { live: true });
  expect(await seen(visitor())).toContain('Secret');
});

test('a page goes live as its seller saw it, not with what a colleague is writing', async () => {
  const { made } = (await seller.post(`${API}/pages`, { name: 'Über uns' })).body;
  expect(made.slug).toBe('uber-uns');
  const text = { id: 't', type: 'text', x: 0, y: 0, w: 100, h: 50, z: 1, full: false, background: '', link: '' };
  const page = (words: string) => ({ background: '', blocks: [{ ...text, text: words }] });
  await put(`?page=${made.slug}`, { page: page('We are three, and') });
  const answer = (await seller.post(`${API}/live?page=${made.slug}`, { live: true, page: page('We are two') })).body;
  expect([answer.live.blocks[0].text, answer.draft.blocks[0].text]).toEqual(['We are two', 'We are three, and']);
  expect((await visitor().get(`${SHOP}/page/${made.slug}`)).body).toContain('We are two');
});

test('a photograph tells visitors nothing but what it shows, also one that was there before', async () => {
  const photograph = await sharp({ create: { width: 30, height: 20, channels: 3, background: '#804020' } })
    .withExif({ IFD0: { Artist: 'Elena Rossi' } })
    .jpeg()
    .toBuffer();
  const { path } = (await send('/pictures?fileName=Kiln.jpg', new Uint8Array(photograph), 'image/jpeg')).body;
  const shown = async (): Promise<string> => (await visitor().get(path)).body;
  expect(await shown()).not.toContain('Elena Rossi');

  const digest = keepBytes(platform.settings, 'shop-pictures', photograph);
  const id = path.split('/').at(-1);
  run(platform.database, 'update shop_pictures set digest = ? where id = ?', digest, id);
  expect(await shown()).toContain('Elena Rossi');
  run(platform.database, 'insert into shop_pictures_as_sent values (?, ?)', 'elena-rossi', id);
  await bareEarlierPictures(platform);
  expect(await shown()).not.toContain('Elena Rossi');
});

test('visitors are led to open pages alone, and the seller goes on through the drafts', async () => {
  const [{ slug }, next] = [
    (await seller.post(`${API}/pages`, { name: 'Open' })).body.made,
    (await seller.post(`${API}/pages`, { name: 'Closed' })).body.made,
  ];
  const block = { type: 'button', x: 0, y: 0, w: 100, h: 50, z: 1, full: false, background: '', link: '' };
  const links = [`${SHOP}/page/${next.slug}`, 'elena.example/fair?day=2', 'hello@elena.example'];
  const blocks = [{ ...block, id: 'n', type: 'nav', direction: 'forward' }, ...links.map((link, at) => ({ ...block, id: `b${at}`, link }))];
  await put(`?page=${slug}`, { page: { background: '', blocks } });
  await seller.post(`${API}/live?page=${slug}`, { live: true });
  const seen = async (who: Visitor): Promise<string[]> => {
    const { body } = await who.get(`${SHOP}/page/${slug}?preview=draft`);
    return Array.from((body as string).matchAll(/class="sp-a(?:ct|rrow)" href="([^"]*)"/g), ([, href]) => href!);
  };
  const written = ['https://elena.example/fair?day=2', 'mailto:hello@elena.example'];
  expect(await seen(visitor())).toEqual([SHOP, links[0], ...written]);
  expect(await seen(seller)).toEqual([`${links[0]}?preview=draft`, `${links[0]}?preview=draft`, ...written]);
});

test('nothing that a seller writes or uploads acts as a page of the site', async () => {
  const { made } = (await seller.post(`${API}/pages`, { name: 'Traps' })).body;
  const block = { type: 'button', x: 0, y: 0, w: 100, h: 50, z: 1, full: false, background: '', label: 'x' };
  const links = [
    'javascript:alert(1)',
    '//elsewhere.example',
    '/\t/elsewhere.example',
    ' /\\elsewhere.example',
    'data:text/html,x',
    '/marketplace',
  ];
  const blocks = links.map((link, index) => ({ ...block, id: `b${index}`, link }));
  await put(`?page=${made.slug}`, { page: { background: '', blocks } });
  const { body } = await seller.get(`${SHOP}/page/${made.slug}?preview=draft`);
  expect(Array.from((body as string).matchAll(/sp-act" href="([^"]*)"/g), ([, href]) => href)).toEqual(['/marketplace']);
  const wall = { ...block, id: 'w', type: 'documents', style: 'wall', files: [], columns: 9e15, rows: 9e15 };
  await put(`?page=${made.slug}`, { page: { background: '', blocks: [wall] } });
  expect((await seller.get(`${SHOP}/page/${made.slug}?preview=draft`)).body.match(/sp-field/g)).toHaveLength(200);
  const looks = { type: 'picture', src: 'https://elsewhere.example/who.gif', id: 'p' };
  await put(`?page=${made.slug}`, { page: { background: '', backdrop: '//elsewhere.example/b.gif', blocks: [{ ...block, ...looks }] } });
  expect((await seller.get(`${SHOP}/page/${made.slug}?preview=draft`)).body).not.toContain('elsewhere');
  const odd = { page: { background: 'red;}body{display:none', blocks: [] } };
  expect((await put(`?page=${made.slug}`, odd)).status).toBe(400);

  const page = '<!doctype html><script>alert(1)</script>';
  expect((await send('/pictures?fileName=a.png', page, 'image/png')).status).toBe(415);
  expect((await send('/pictures?fileName=a.svg', `<svg xmlns="http://www.w3.org/2000/svg">${page}</svg>`, 'image/svg+xml')).status).toBe(
    415,
  );
  const { key, type } = (await send('/documents?fileName=a.html', page, 'text/html')).body;
  expect(type).toBe('text/plain');
  const kept = await seller.get(`/marketplace/shop/asset/elena-rossi/documents/${key}.pdf`);
  expect(kept.headers.get('Content-Type')).toBe('application/octet-stream');
  expect(kept.headers.get('X-Content-Type-Options')).toBe('nosniff');
  expect((await visitor().get(`/marketplace/shop/asset/elena-rossi/documents/${key}.pdf`)).status).toBe(404);
  const preview = await seller.get(`${API}/documents/${key}/preview`);
  expect(preview.body).toContain('&#60;script');
  expect(preview.headers.get('Content-Security-Policy')).toContain('sandbox');
});

test('visitors read words, and download what the seller lets them', async () => {
  const { made } = (await seller.post(`${API}/pages`, { name: 'Reading' })).body;
  const words = (await send('/documents?fileName=Care.txt', 'Wash by hand', 'text/plain')).body.key;
  const other = (await send('/documents?fileName=Terms.docx', 'PK\0')).body.key;
  // As the editors of Windows write, older and newer ones.
  for (const bytes of [Buffer.from('Öffnungszeiten', 'latin1'), Buffer.from('\ufeffÖffnungszeiten', 'utf16le')]) {
    const { key, type } = (await send('/documents?fileName=Hours.txt', new Uint8Array(bytes), 'text/plain')).body;
    expect([type, (await seller.get(`${API}/documents/${key}/preview`)).body]).toEqual([
      'text/plain',
      expect.stringContaining('>Öffnungszeiten'),
    ]);
  }
  const links = async (style: string, download: boolean): Promise<string[]> => {
    const block = { id: 'd', type: 'documents', x: 0, y: 0, w: 500, h: 500, z: 1, full: false, background: '', link: '' };
    await put(`?page=${made.slug}`, { page: { background: '', blocks: [{ ...block, files: [words, other], style, download }] } });
    const { body } = await seller.get(`${SHOP}/page/${made.slug}?preview=draft`);
    return Array.from((body as string).matchAll(/href="([^"]*\/documents\/[^"]*)"/g), ([, href]) => href!);
  };
  for (const style of ['list', 'wall']) {
    const [read, unread, ...more] = await links(style, false);
    expect(more).toEqual([]);
    expect((await seller.get(read!)).body).toContain('>Wash by hand');
    expect((await seller.get(unread!)).body).toContain("can't be shown here");
    const ways = await links(style, true);
    for (const file of [words, other]) expect(ways.some((href) => href.endsWith(`${file}.pdf`))).toBe(true);
  }
  const film = (await send('/documents?fileName=Kiln.mp4', '\0\0\0\x18ftypmp42\0')).body.key;
  const preview = `${API}/documents/${film}/preview`;
  expect((await seller.get(preview)).body).toContain('<video');
  expect((await seller.get(`${preview}?read=play`)).headers.get('Content-Type')).toBe('video/mp4');
});

test('a long text is known as one and read whole, wherever its parts begin', async () => {
  const words = `a${'ä'.repeat(200_000)}`;
  const kept = (await send('/documents?fileName=Long.txt', words)).body;
  expect(kept.type).toBe('text/plain');
  expect((await seller.get(`${API}/documents/${kept.key}/preview`)).body.endsWith(`>${words}`)).toBe(true);
  expect((await send('/documents?fileName=Long.bin', `${words}\0`)).body.type).toBe('application/octet-stream');
});

test('what is asked for again after a lost answer is done once, and a page goes live as it was then', async () => {
  const again = async (path: string, body: object) => [await seller.post(API + path, body), await seller.post(API + path, body)];
  const [page, samePage] = await again('/pages', { name: 'Twice', requestId: 'p1' });
  expect(samePage!.body).toEqual(page!.body);
  expect(page!.body.pages.filter(({ name }: { name: string }) => name === 'Twice')).toHaveLength(1);
  const [folder, sameFolder] = await again('/folders', { name: 'Document wall', requestId: 'f1' });
  expect(sameFolder!.body.id).toBe(folder!.body.id);

  const query = `?page=${page!.body.made.slug}`;
  const live = () => seller.post(`${API}/live${query}`, { live: true, requestId: 'l1' });
  const { version } = (await live()).body;
  await put(query, { changes: [{ path: ['background'], from: '', to: '#ffffff' }] });
  const { body } = await live();
  expect([body.live.background, body.draft.background, body.version > version]).toEqual(['', '#ffffff', true]);

  await seller.post(`${API}/live${query}`, { live: false, requestId: 'l3', instead: ['l2'] });
  const late = await seller.post(`${API}/live${query}`, { live: true, requestId: 'l2' });
  expect([late.status, late.body.live]).toEqual([200, null]);
});

test('two people change one page: moves are merged, and what both wrote is asked about', async () => {
  const { made } = (await seller.post(`${API}/pages`, { name: 'Shared' })).body;
  const query = `?page=${made.slug}`;
  const block = { id: 'a', type: 'text', x: 0, y: 0, w: 100, h: 50, z: 1, full: false, background: '', link: '', text: 'Old' };
  await put(query, { page: { background: '', blocks: [block] } });
  const change = (field: string, from: unknown, to: unknown) => put(query, { changes: [{ path: ['blocks', 'a', field], from, to }] });
  for (const x of [40, 60]) expect((await change('x', 0, x)).status).toBe(200);
  await change('text', 'Old', 'Theirs');
  const refused = await change('text', 'Old', 'Mine');
  expect([refused.status, refused.body.code]).toEqual([409, 'changed_meanwhile']);
  expect((await seller.get(API + query)).body.draft.blocks).toEqual([{ ...block, x: 60, text: 'Theirs' }]);
});

test('a large picture arrives in pieces, each of them once', async () => {
  const picture = new Uint8Array(readFileSync(`${import.meta.dirname}/examples/moon-jar.webp`));
  const upload = crypto.randomUUID();
  const half = Math.floor(picture.length / 2);
  const piece = (from: number, to: number) =>
    seller.post(`${API}/pictures/large/${upload}?from=${from}`, new Blob([picture.slice(from, to)]), {}, 'PUT');
  expect((await piece(0, half)).body).toEqual({ arrived: half });
  // Its answer was lost.
  expect((await piece(0, half)).body).toEqual({ arrived: half });
  const finish = () => seller.post(`${API}/pictures/large/${upload}?fileName=Poster.psd&size=${picture.length}`, {});
  expect((await finish()).status).toBe(409);
  expect((await piece(half, picture.length)).body).toEqual({ arrived: picture.length });
  // A lost line asks again while the picture is still being made ready.
  const [{ body: made }, meanwhile, later] = [...(await Promise.all([finish(), finish()])), await finish()];
  expect(made.name).toBe('Poster.psd');
  expect([meanwhile.body, later.body]).toEqual([made, made]);
  expect((await seller.get(API)).body.pictures[0].path).toBe(made.path);
});
