import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mountPicker } from './picker.ts';
import { pictureData, sharedPicture } from './pictures.ts';
import { type ChatWallpaper, changeSelection, day, type WallpaperView, wallpaperView } from './rules/background-model.ts';
import type { WallpaperStore } from './stores.ts';

const START = Date.parse('2025-01-01T12:00Z');
/** What a server keeps for two mailboxes, and answers that a test can hold back. */
let records: Record<string, ChatWallpaper>;
let owner: string;
let hold: Promise<unknown> | undefined;
let painted: string[];
let picker: ReturnType<typeof mountPicker>;
const views = new Map<string, WallpaperView>();

const store: WallpaperStore = {
  owner: () => owner,
  cached: (profile) => views.get(profile) ?? null,
  async load() {
    const profile = owner;
    await hold;
    return answer(profile);
  },
  async save(change) {
    const profile = owner;
    await hold;
    records[profile] = changeSelection(profile, records[profile] ?? {}, change);
    return answer(profile);
  },
};
function answer(profile: string): WallpaperView {
  const view = wallpaperView(profile, records[profile] ?? {});
  views.set(profile, view);
  return view;
}

const root = (): ShadowRoot => document.querySelector('.chatixo-backgrounds')!.shadowRoot!;
const press = (label: string): void => root().querySelector<HTMLElement>(`[aria-label="${label}"]`)!.click();
const settled = (): Promise<void> => vi.advanceTimersByTimeAsync(20).then(() => {});

beforeEach(async () => {
  vi.useFakeTimers({ now: START, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  document.body.className = 'embed-messages';
  document.body.innerHTML = '<section id="chatContacts"></section><div class="team-chat"></div><button id="opener"></button>';
  records = {};
  views.clear();
  owner = 'guest';
  hold = undefined;
  painted = [];
  picker = mountPicker(store, ({ key }) => void painted.push(key));
  await settled();
});
afterEach(() => {
  picker.end();
  vi.useRealTimers();
  document.body.className = '';
});

test('a page left open shows the next card by itself, before any answer', async () => {
  expect(painted.at(-1)).toBe('city-winter-yukon-aurora');
  hold = new Promise(() => {});
  await vi.advanceTimersByTimeAsync(day / 2 + 20);
  expect(painted.at(-1)).toBe('city-winter-quebec-noel');
  expect(document.querySelectorAll('.chatixo-atmosphere[data-scene="snow"]')).toHaveLength(2);
});

test('the northern lights swing behind both halves of the chats, and are not blurred anew at each step', () => {
  const moving = document.getAnimations().map(({ effect }) => effect as KeyframeEffect);
  expect(moving.map(({ target, pseudoElement }) => getComputedStyle(target!, pseudoElement).filter)).toEqual(['none', 'none']);
});

test('where the clocks disagree about the day, what the server says stays, and it is asked again a minute later', async () => {
  const late = wallpaperView('guest', {}, START);
  const load = vi.spyOn(store, 'load').mockImplementation(async () => late);
  await vi.advanceTimersByTimeAsync(day / 2 + 5000);
  expect([painted.at(-1), load.mock.calls.length]).toEqual([late.key, 1]);
  load.mockRestore();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(painted.at(-1)).toBe('city-winter-quebec-noel');
});

test('another mailbox closes the dialog, shows its own card at once and hears no answer to the old one', async () => {
  records.two = { key: 'city-commons', pinned: 'city-commons' };
  answer('two');
  picker.open(document.querySelector<HTMLElement>('#opener')!);
  const dialog = root().querySelector('dialog')!;
  let answerNow = (_: unknown): void => {};
  hold = new Promise((resolve) => {
    answerNow = resolve;
  });
  press('The Winter Sleigh');
  owner = 'two';
  picker.refreshOwner();
  expect(dialog.open).toBe(false);
  expect(painted.at(-1)).toBe('city-commons');
  answerNow(undefined);
  await settled();
  expect(painted.at(-1)).toBe('city-commons');
  expect(document.querySelectorAll('.chatixo-atmosphere, .chatixo-winter-surface, .chatixo-winter-anchor')).toHaveLength(0);
});

test('once it has ended, nothing of it stays, paints or asks', async () => {
  picker.end();
  const [before, load] = [painted.length, vi.spyOn(store, 'load')];
  owner = 'two';
  dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(day);
  expect([painted.length, load.mock.calls.length]).toEqual([before, 0]);
  expect(document.querySelector('.chatixo-backgrounds, .chatixo-atmosphere')).toBeNull();
  load.mockRestore();
});

test('a card goes after two questions, and comes back', async () => {
  picker.open();
  press('Blue Hour in the Engadin');
  await settled();
  expect(root().querySelector('.bar > strong')!.textContent).toBe('Fixed background');
  press('Hide Blue Hour in the Engadin');
  press('Continue');
  press('Hide card');
  await settled();
  expect(records.guest).toMatchObject({ key: 'rotate', hiddenCards: ['city-winter-silvaplana-blue'] });
  expect(root().querySelectorAll('.card[data-key]')).toHaveLength(29);
  expect(root().activeElement!.getAttribute('aria-label')).toBe('Restore hidden cards');
  press('Restore hidden cards');
  await settled();
  expect(root().querySelectorAll('.card[data-key]')).toHaveLength(30);
});

test.each([
  [4000, 3000, undefined, '1400 × 1050'],
  [600, 400, undefined, '600 × 400'],
  [1000, 500, 192, '192 × 96'],
])('a picture of %i × %i within %s is kept as %s', async (width, height, most, size) => {
  vi.useRealTimers();
  const source = new OffscreenCanvas(width, height);
  source.getContext('2d');
  const picture = new Image();
  picture.src = await pictureData(await source.convertToBlob(), most);
  await picture.decode();
  expect(`${picture.naturalWidth} × ${picture.naturalHeight}`).toBe(size);
});

test('only a shared picture of this site is opened', async () => {
  const answers: Record<string, () => Response> = {
    '/shared/attachments/page': () => new Response('<p>', { headers: { 'Content-Type': 'text/html' } }),
    '/shared/attachments/large': () => new Response(new Uint8Array(12 * 1024 * 1024 + 1), { headers: { 'Content-Type': 'image/png' } }),
    '/shared/attachments/right': () => new Response('x', { headers: { 'Content-Type': 'image/PNG; q=1' } }),
  };
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => answers[(address as URL).pathname]!());
  for (const link of ['', 'https://elsewhere.example/shared/attachments/a', '/shared/attachments/a/b', '/api/documents', 'javascript:1'])
    await expect(sharedPicture(link)).rejects.toThrow('Enter a shared DOROVarez image link.');
  expect(asked).not.toHaveBeenCalled();
  await expect(sharedPicture('/shared/attachments/page')).rejects.toThrow('This link does not open a shared picture.');
  await expect(sharedPicture('/shared/attachments/large')).rejects.toThrow('Choose a picture smaller than 12 MB.');
  await expect(sharedPicture('/shared/attachments/right')).resolves.toHaveProperty('size', 1);
  expect(asked.mock.lastCall![1]).toMatchObject({ credentials: 'omit', redirect: 'error' });
  asked.mockRestore();
});
