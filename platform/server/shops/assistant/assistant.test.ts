import { expect, test } from 'vitest';
import type { ShopBlock } from '#shop-editor/rules/record.ts';
import { testPlatform } from '../../platform.fixture.ts';
import { linkedArticle } from './study.ts';
import { readWishes } from './wishes.ts';

const { signedIn } = testPlatform();
const seller = await signedIn('seller@zunt.example');
const API = '/marketplace/api/shop-editor/elena-rossi';

const compose = async (instruction: string, pictures: string[] = [], requestId: string = crypto.randomUUID()) =>
  (await seller.post(`${API}/compose`, { instruction, pictures, requestId })).body;
const idsOf = (page: { blocks: ShopBlock[] }): string[] => page.blocks.map(({ id }) => id);

test('a page is laid out of the chosen pictures, and the scratchpad stays', async () => {
  const { draft, pictures } = (await seller.get(API)).body;
  const blocks = draft.blocks.map((block: ShopBlock, index: number) => (index === 4 ? { ...block, parked: true } : block));
  await seller.post(API, { page: { ...draft, blocks } }, {}, 'PUT');
  const two = pictures.slice(2, 4).map(({ path }: { path: string }) => path);
  const answer = await compose('“Two of a kind” on a dark page', [...two, '/marketplace/elsewhere']);
  expect(answer.composedBy).toBe('Z.U.N.T');
  expect(answer.draft.blocks.flatMap(({ src }: ShopBlock) => src ?? [])).toEqual(two);
  expect(answer.draft.blocks.map(({ text }: ShopBlock) => text)).toContain('Two of a kind');
  expect(answer.draft.blocks.at(-1)).toMatchObject({ id: draft.blocks[4].id, parked: true });
  expect(answer.live).toEqual(draft);
});

test('a request whose answer was lost lays the page out once', async () => {
  const first = await compose('warm, with leaves', [], 'one');
  expect(first.created).toHaveLength(1);
  const again = await compose('warm, with leaves', [], 'one');
  expect(again).toEqual(first);
  const next = await compose('warm, with leaves');
  expect(next.created).toEqual([]);
  expect((await compose('', first.created)).draft.blocks).toContainEqual(expect.objectContaining({ src: first.created[0] }));
  expect(idsOf(next.draft)).not.toEqual(idsOf(first.draft));
});

test('what was not understood is said', async () => {
  expect(await compose('Make it pop')).toMatchObject({ composedBy: 'standard', reason: expect.stringContaining('example') });
  expect(await compose('', ['/marketplace/elsewhere'])).toMatchObject({ composedBy: 'none' });
});

test.each([
  ['three in a row, white', { across: 3, ground: '#ffffff', words: [] }],
  ['"Dark nights" and „Sterne“ 2 columns', { across: 2, ground: undefined, words: ['Dark nights', 'Sterne'] }],
  ['not dark, without stars but warm', { ground: '#f8f1e7', motif: undefined }],
  ['an ornament', { isUnpaintable: true }],
  ['stars as decoration', { motif: 'stars', isUnpaintable: false }],
])('%s is read', (instruction, wishes) => expect(readWishes(instruction)).toMatchObject(wishes));

test.each([
  ['https://zunt.example/press#the-quiet-room', 'the-quiet-room'],
  ['/press/article/the-quiet-room', 'the-quiet-room'],
  ['http://169.254.169.254/latest', undefined],
  ['/press#%E0%A4%A', undefined],
])('the link %s names the article %s', (link, slug) => expect(linkedArticle(link)).toBe(slug));

test('the collection is studied, and reports are read and forgotten', async () => {
  expect((await seller.post(`${API}/study`, {})).body).toMatchObject({ studying: true, known: 0 });
  await expect
    .poll(async () => (await seller.get(`${API}/study`)).body, { timeout: 20_000 })
    .toMatchObject({ studying: false, fresh: true });
  const read = (link: string) => seller.post(`${API}/study/readings`, { link });
  expect((await read('https://elsewhere.example/news')).status).toBe(404);
  await read('/press#the-quiet-room');
  const { readings, profile } = (await read('/press#how-to-read-a-bond')).body;
  expect(readings.map(({ slug }: { slug: string }) => slug)).toEqual(['how-to-read-a-bond', 'the-quiet-room']);
  expect(profile).toContain('The quiet room');
  const left = (await seller.post(`${API}/study/readings/the-quiet-room`, undefined, {}, 'DELETE')).body;
  expect(left.readings).toHaveLength(1);
});
