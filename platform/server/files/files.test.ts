import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { type CloudFound, type CloudListing, wholeListing } from '#files/rules/cloud-entry.ts';
import { digestOf } from '../base/files/kept-files.ts';
import { filesFolder } from '../base/settings.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { shareDocument } from './documents.ts';

const { platform, app, signedIn, visitor } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');
const pavel = await signedIn('admin@zunt.example');

const BASE = '/api/mailboxes/member/cloud';
const at = (path: string): string => `path=${encodeURIComponent(path)}`;
const put = (folder: string, name: string, text: string, by: Visitor = anna, type = 'text/plain', headers = {}) =>
  by.post(`${BASE}/files?${new URLSearchParams({ folder, name, type })}`, new Blob([text]), headers, 'PUT');
const makeFolder = (path: string) => anna.post(`${BASE}/folders`, { path });
const move = (from: string, to: string) => anna.post(`${BASE}/moves`, { from, to });
const list = async (path: string): Promise<string[]> => {
  const { status, body } = await anna.get(`${BASE}?${at(path)}`);
  return status === 200 ? [...body.folders, ...body.files].map(({ name }: { name: string }) => name) : [String(status)];
};
const keptBytes = (): string[] => readdirSync(join(filesFolder(platform.settings), 'cloud'));

test('a file comes back as it went up, in parts too, and never as a page of the site', async () => {
  await makeFolder('Reading');
  expect((await put('Reading', 'página ж.html', '<script>alert(1)</script>', anna, 'text/html')).status).toBe(200);
  const address = `${BASE}/files?${at('Reading/página ж.html')}`;
  const { body, headers } = await anna.get(address);
  expect(body).toBe('<script>alert(1)</script>');
  expect(headers.get('Content-Disposition')).toMatch(/^attachment/);
  expect(headers.get('Content-Security-Policy')).toContain('sandbox');
  expect(headers.get('X-Content-Type-Options')).toBe('nosniff');
  expect(await anna.get(address, { Range: 'bytes=1-6' })).toMatchObject({ status: 206, body: 'script' });
  expect((await anna.get(address, { Range: 'bytes=1-6', 'If-Range': '"another file"' })).status).toBe(200);
  // Packing would hold a large one in memory.
  expect((await anna.get(address, { 'Accept-Encoding': 'br' })).headers.get('Content-Length')).toBe('25');
});

test('the folders as an app of their own open in the window that was asked for', async () => {
  const { headers } = await anna.get('/cloud?shared=1&window=1');
  expect(headers.get('Location')).toBe('/?shared=1&window=1&embed=documents');
});

test('the same file again stays one, another of its name gets one beside it', async () => {
  await makeFolder('Twins');
  for (const text of ['one', 'one', 'two', 'two']) await put('Twins', 'a.tar.gz', text);
  await makeFolder('Twins/b');
  await put('Twins', 'b', 'a file where a folder is');
  expect(await list('Twins')).toEqual(['b', 'a.tar 2.gz', 'a.tar.gz', 'b 2']);
  expect((await makeFolder('Twins/b')).status).toBe(409);
  expect((await move('Twins/a.tar.gz', 'Twins/b')).status).toBe(409);
});

test('a change whose answer was lost is asked for again, and happens once', async () => {
  await makeFolder('Once');
  await put('Once', 'a.txt', 'one');
  const twice = async (action: string, body: object) => {
    const answers = [];
    for (const _ of 'ab') answers.push((await anna.post(`${BASE}/${action}`, { ...body, requestId: `${action} 1` })).status);
    return answers;
  };
  expect(await twice('folders', { path: 'Once/b' })).toEqual([200, 200]);
  expect(await twice('copies', { from: 'Once/a.txt' })).toEqual([200, 200]);
  expect(await twice('moves', { from: 'Once/a.txt', to: 'Once/c.txt' })).toEqual([200, 200]);
  expect(await list('Once')).toHaveLength(3);
  const upload = () => anna.post(`${BASE}/files?folder=Once&name=d.txt&requestId=upload+1`, new Blob(['four']), {}, 'PUT');
  await upload();
  await move('Once/d.txt', 'Once/e.txt');
  expect((await upload()).status).toBe(200);
  expect(await list('Once')).toHaveLength(4);
});

test('what is cut short or breaks off leaves nothing behind', async () => {
  await makeFolder('Cut');
  const before = keptBytes();
  expect((await put('Cut', 'half.txt', 'half', anna, '', { 'Content-Length': '9' })).status).toBe(400);
  const broken = new ReadableStream({
    start: (line) => line.enqueue(new TextEncoder().encode('begun')),
    pull: (line) => line.error(new Error('The line broke')),
  });
  const headers = { Cookie: [...anna.cookies].map((pair) => pair.join('=')).join('; '), Origin: 'http://localhost:8080' };
  const request = new Request(`http://localhost:8080${BASE}/files?folder=Cut&name=b`, {
    method: 'PUT',
    body: broken,
    headers,
    duplex: 'half',
  } as RequestInit);
  expect((await app.request(request)).ok).toBe(false);
  expect(await list('Cut')).toEqual([]);
  expect(keptBytes().filter((name) => !before.includes(name))).toEqual([]);
});

test('files still find a folder that another window renamed, and not one that is gone', async () => {
  await makeFolder('Photos');
  await makeFolder('Photos/2024');
  await move('Photos', 'Pictures');
  expect((await put('Photos/2024', 'a.jpg', 'a')).body.file.path).toBe('Pictures/2024/a.jpg');
  await anna.post(`${BASE}?${at('Pictures')}`, {}, {}, 'DELETE');
  expect((await put('Photos/2024', 'b.jpg', 'b')).status).toBe(404);
  expect(await list('Pictures')).toEqual(['404']);
});

test('a folder goes with everything in it, and bytes that are kept elsewhere stay', async () => {
  await makeFolder('Old');
  await put('Old', 'kept.txt', 'kept by two');
  await put('', 'other.txt', 'kept by two');
  await put('Old', 'alone.txt', 'kept by one');
  const isKept = (text: string) => keptBytes().includes(digestOf(Buffer.from(text)));
  expect((await anna.post(`${BASE}/copies`, { from: 'Old' })).body.path).toBe('Old 2');
  await anna.post(`${BASE}?${at('Old 2')}`, {}, {}, 'DELETE');
  await anna.post(`${BASE}?${at('Old')}`, {}, {}, 'DELETE');
  expect(isKept('kept by one')).toBe(true);
  await vi.waitUntil(() => !isKept('kept by one'), { timeout: 10_000 });
  expect((await anna.get(`${BASE}/files?${at('other.txt')}`)).body).toBe('kept by two');
});

test('who deletes a file deletes the one they saw', async () => {
  const { createdAt } = (await put('', 'seen.txt', 'old')).body.file;
  const remove = (created: string) => anna.post(`${BASE}?${at('seen.txt')}&${new URLSearchParams({ created })}`, {}, {}, 'DELETE');
  await move('seen.txt', 'seen before.txt');
  await vi.waitFor(() => expect(new Date().toISOString()).not.toBe(createdAt));
  await put('', 'seen.txt', 'new');
  expect((await remove(createdAt)).status).toBe(409);
  expect((await anna.get(`${BASE}/files?${at('seen.txt')}`)).body).toBe('new');

  // Whoever puts the same file there once more wants to have it. Windows that show the folder hear of it, and can delete that one.
  const { state, files } = (await anna.get(`${BASE}?path=`)).body;
  const before = files.find(({ name }: { name: string }) => name === 'seen.txt').createdAt;
  await vi.waitFor(() => expect(new Date().toISOString()).not.toBe(before));
  const again = (await put('', 'seen.txt', 'new')).body.file;
  expect((await anna.get(`${BASE}?path=&known=${state}`)).body.files).toEqual([again]);
  expect([(await remove(before)).status, (await remove(again.createdAt)).status]).toEqual([409, 200]);
});

test.each([
  ['..', 'x'],
  ['', '../x'],
  ['', '.'],
  ['', 'a\\b'],
])('no file goes to %j as %j', async (folder, name) => {
  expect((await put(folder, name, 'x')).status).toBeGreaterThanOrEqual(400);
});

test('a window that shows a folder is told what changed in it, and shows the same as one that asks for all', async () => {
  const read = async (path: string, known = ''): Promise<CloudListing> => (await anna.get(`${BASE}?${at(path)}&known=${known}`)).body;
  const sorted = ({ files, folders }: CloudListing) => [files, folders].map((list) => list.toSorted((a, b) => (a.name < b.name ? -1 : 1)));
  for (const path of ['Shown', 'Shown/Below', 'Aside']) await makeFolder(path);
  for (const name of ['a.txt', 'b.txt', 'c.txt', 'd.txt']) await put('Shown', name, name);
  let shown = await read('Shown');
  const changes: [change: () => Promise<unknown>, changed: string[] | undefined][] = [
    [async () => {}, []],
    [() => put('Shown', 'e.txt', 'New'), ['e.txt']],
    [() => move('Shown/a.txt', 'Shown/f.txt'), ['a.txt', 'f.txt']],
    [() => move('Shown/b.txt', 'Aside/b.txt'), ['b.txt']],
    [() => anna.post(`${BASE}/tags`, { path: 'Shown/c.txt', tags: ['Red'] }), ['c.txt']],
    [() => anna.post(`${BASE}?${at('Shown/Below')}`, {}, {}, 'DELETE'), ['Below']],
    [() => put('Aside', 'g.txt', 'Elsewhere'), []],
    [() => move('Shown', 'Another').then(() => move('Aside', 'Shown')), undefined],
  ];
  for (const [change, changed] of changes) {
    await change();
    const answer = await read('Shown', shown.state);
    expect(answer.changed?.toSorted()).toEqual(changed);
    shown = wholeListing(answer, shown);
    expect(sorted(shown)).toEqual(sorted(await read('Shown')));
  }
  // Under its former name it is another place, with other paths.
  expect((await read('Another', shown.state)).changed).toBeUndefined();
});

test('a folder cannot go into itself', async () => {
  await makeFolder('A');
  await makeFolder('A/B');
  expect((await move('A', 'A/B/A')).status).toBe(400);
  expect(await list('A')).toEqual(['B']);
});

test('what is copied within itself again and again comes to an end', async () => {
  await makeFolder('Twice');
  let status = 200;
  let times = 0;
  for (; status === 200 && times < 40; times += 1) {
    ({ status } = await anna.post(`${BASE}/copies`, { from: 'Twice' }));
    if (status === 200) await move('Twice 2', `Twice/${times}`);
  }
  expect([status, times]).toEqual([507, 15]);
  await anna.post(`${BASE}?${at('Twice')}`, {}, {}, 'DELETE');
});

test('names and tags are found in any script and case', async () => {
  await put('', 'Übergabe Вид.txt', 'x');
  await anna.post(`${BASE}/tags`, { path: 'Übergabe Вид.txt', tags: ['Süd', 'Süd'] });
  for (const words of ['вид', 'ÜBERGABE', 'süd']) {
    const { files } = (await anna.get(`${BASE}/find?q=${encodeURIComponent(words)}`)).body as CloudFound;
    expect(files.map(({ name }) => name)).toContain('Übergabe Вид.txt');
  }
});

test('tags that two people give at a time stay, and one that somebody took away is gone', async () => {
  await put('', 'tagged.txt', 'x');
  const tag = (tags: string[], seen?: string[]) => anna.post(`${BASE}/tags`, { path: 'tagged.txt', tags, seen });
  await tag(['a', 'b']);
  await tag(['a', 'b', 'c'], ['a', 'b']);
  await tag(['a', 'd'], ['a']);
  await tag(['a', 'b', 'gone', 'e'], ['a', 'b', 'gone']);
  const { files } = (await anna.get(`${BASE}/find?q=tagged`)).body as CloudFound;
  expect(files[0]!.tags).toEqual(['a', 'b', 'e', 'd', 'c']);
});

test('a picture comes in the size that was asked for, and a broken one as it is', async () => {
  const picture = `${BASE}/pictures?${at('Harbour Tower/Photographs/East.jpg')}`;
  const [small, whole] = [await anna.get(`${picture}&w=160&browse=1`), await anna.get(picture)];
  expect([small.headers.get('Content-Type'), whole.headers.get('Content-Type')]).toEqual(['image/webp', 'image/jpeg']);
  expect(Number(small.headers.get('Content-Length'))).toBeLessThan(Number(whole.headers.get('Content-Length')) / 2);
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  await put('', 'drawing.png', drawing, anna, 'image/png');
  expect((await anna.get(`${BASE}/pictures?${at('drawing.png')}&w=640`)).body).toBe(drawing);
});

test('nobody reaches another mailbox', async () => {
  for (const path of ['', '/find?recent=1', '/files?path=other.txt']) expect((await jonas.get(BASE + path)).status).toBe(403);
  expect((await put('', 'x', 'x', jonas)).status).toBe(403);
});

test('documents are seen by those they are for, and shared by administrators', async () => {
  const filed = await anna.post('/api/documents', {
    profile: 'member',
    fileName: 'Plan.pdf',
    contentBase64: btoa('plan'),
    categoryCode: 'CA-100',
  });
  const { id } = filed.body.document;
  const seen = async () =>
    ((await jonas.get('/api/documents?profile=second')).body.documents as { id: string }[]).some((one) => one.id === id);
  expect(await seen()).toBe(false);
  expect((await jonas.get(`/api/documents/${id}`)).status).toBe(403);
  expect((await anna.post(`/api/documents/${id}/access`, { accessProfileIds: ['second'] }, {}, 'PUT')).status).toBe(403);
  expect((await pavel.post(`/api/documents/${id}/access`, { accessProfileIds: ['admin'] }, {}, 'PUT')).status).toBe(403);
});

test('who was let in since a list was loaded stays when it is saved', async () => {
  const filed = await pavel.post('/api/documents', {
    profile: 'admin',
    fileName: 'Plan.pdf',
    contentBase64: btoa('seen'),
    categoryCode: 'CA-100',
  });
  const { id } = filed.body.document;
  shareDocument(platform, id, ['second']);
  const save = async (given: object) => (await pavel.post(`/api/documents/${id}/access`, given, {}, 'PUT')).body.document.accessProfileIds;
  expect(await save({ accessProfileIds: [], seen: [] })).toEqual(['second']);
  expect(await save({ accessProfileIds: [], seen: ['second'] })).toEqual([]);
});

test('a shared picture opens for whoever has its link', async () => {
  const { status, headers } = await visitor().get('/shared/attachments/mountain-lake');
  expect([status, headers.get('Content-Type')]).toEqual([200, 'image/jpeg']);
  expect((await visitor().get('/shared/attachments/another')).status).toBe(404);
});

test('what is saved from a chat lies in the folders too, and goes from the search with them unless it is shared', async () => {
  const save = async (fileName: string) =>
    (await anna.post('/api/documents', { profile: 'member', fileName, contentBase64: btoa(fileName), categoryCode: 'CA-100' })).body
      .document.id;
  const isFiled = async (id: string) =>
    ((await anna.get('/api/documents?profile=member')).body.documents as { id: string }[]).some((one) => one.id === id);
  const [first, second] = [await save('From the chat.txt'), await save('Shared.txt')];
  shareDocument(platform, second, ['second']);
  expect(await list('')).toEqual(expect.arrayContaining(['From the chat.txt', 'Shared.txt']));
  expect((await anna.get(`${BASE}/files?${at('From the chat.txt')}`)).status).toBe(200);
  for (const name of ['From the chat.txt', 'Shared.txt'])
    expect((await anna.post(`${BASE}?${at(name)}`, {}, {}, 'DELETE')).status).toBe(200);
  expect([await isFiled(first), await isFiled(second), (await anna.get(`/api/documents/${second}`)).status]).toEqual([false, true, 200]);
});

test('whoever chooses a file finds those of the folders beside the documents, each once, and only their own', async () => {
  await put('', 'Chosen.txt', 'chosen');
  const { documents } = (await anna.get('/api/documents?profile=member&folders=1')).body;
  const found = (documents as { id: string; fileName: string }[]).filter(({ fileName }) => fileName === 'Chosen.txt');
  expect(found).toHaveLength(1);
  const address = `/api/documents/${found[0]!.id}`;
  expect([(await anna.get(address)).status, (await jonas.get(address)).status]).toEqual([200, 404]);
  expect((await pavel.post(`${address}/access`, { accessProfileIds: [] }, {}, 'PUT')).status).toBe(404);
  expect((await anna.get('/api/documents?profile=member')).body.documents).not.toContainEqual(
    expect.objectContaining({ id: found[0]!.id }),
  );
});
