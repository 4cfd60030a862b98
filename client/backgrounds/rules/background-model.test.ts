import { expect, test } from 'vitest';
import { type ChatWallpaper, changeSelection, currentCard, day, wallpaperView } from './background-model.ts';
import { cards } from './cards.ts';

const at = (moment: string): number => Date.parse(`${moment}Z`);
const city = (id: string): string => `city-${id}`;
const winter = (id: string): string => `city-winter-${id}`;
const PHOTO = 'data:image/jpeg;base64,AA==';

test.each<[string, ChatWallpaper | null, string, string]>([
  ['guest', null, '2025-01-01T00:00', winter('yukon-aurora')],
  ['guest', {}, '2025-01-01T23:59', winter('yukon-aurora')],
  ['guest', {}, '2025-01-02T00:00', winter('quebec-noel')],
  ['mailbox-1', {}, '2026-01-01T12:00', winter('st-moritz-lanterns')],
  // Days begin when the change was started; a clock that was set back is still in the first.
  ['guest', { since: at('2025-01-05T09:00'), first: city('commons') }, '2025-01-06T08:59', city('commons')],
  ['guest', { since: at('2025-01-05T09:00') }, '2025-01-06T09:00', winter('hallstatt-water')],
  ['guest', { since: at('2025-01-05T09:00') }, '2024-01-01T00:00', city('quiet-orbit')],
  // Odd records
  ['guest', { hiddenCards: cards.map(({ key }) => key) }, '2025-01-01T00:00', winter('yukon-aurora')],
  ['guest', { pinned: city('commons'), hiddenCards: [city('commons')] }, '2025-01-01T00:00', city('seed-vault')],
  ['guest', { key: city('commons') }, '2025-01-01T00:00', winter('yukon-aurora')],
  ['guest', { key: 'photo' }, '2025-01-01T00:00', winter('yukon-aurora')],
  ['guest', { photo: PHOTO }, '2025-01-01T00:00', 'photo'],
  ['guest', { photo: PHOTO, key: 'rotate', pinned: 'nothing', hiddenCards: 'odd' as never }, '2025-01-01T00:00', winter('yukon-aurora')],
])('%s with %j sees at %s the card %s', (owner, record, moment, key) => expect(currentCard(owner, record, at(moment)).key).toBe(key));

test('the order of an owner is the same everywhere', () => {
  const order = (owner: string): string[] => cards.map((_, place) => currentCard(owner, { since: 0 }, place * day).key);
  expect(order('guest').slice(0, 5)).toEqual([
    city('quiet-orbit'),
    winter('hallstatt-water'),
    city('rain-courtyard'),
    winter('tyrol-chapel'),
    winter('st-moritz-lanterns'),
  ]);
  expect(order('mailbox-1').slice(0, 3)).toEqual([city('living-bridge'), winter('villa-first-snow'), winter('hallstatt-water')]);
  expect(new Set(order('guest')).size).toBe(30);
  expect(order('😀')).toEqual(order('\ud83d'));
});

test('starting the daily change keeps what is on screen for a whole day', () => {
  const now = at('2025-03-03T15:00');
  const pinned = changeSelection('guest', {}, { key: city('commons') }, now);
  expect(wallpaperView('guest', pinned, now)).toMatchObject({ key: city('commons'), rotating: false, nextAt: null });
  const record = changeSelection('guest', pinned, { key: 'rotate' }, now);
  expect(currentCard('guest', record, now + day - 1)).toMatchObject({ key: city('commons'), rotating: true, nextAt: now + day });
  expect(currentCard('guest', record, now + day).key).not.toBe(city('commons'));
  expect(changeSelection('guest', record, { key: 'rotate' }, now + 5 * day)).toEqual(record);

  const fromPhoto = changeSelection('guest', { photo: PHOTO, key: 'photo' }, { key: 'rotate' }, at('2025-01-01T10:00'));
  expect(fromPhoto).toMatchObject({ photo: PHOTO, first: winter('yukon-aurora') });
});

test('hiding takes a card out, and the last one stays', () => {
  const now = at('2025-01-01T10:00');
  let record: ChatWallpaper = { key: city('commons'), pinned: city('commons'), since: 5, first: city('commons') };
  record = changeSelection('guest', record, { hideCard: city('commons') }, now);
  expect(record).toEqual({ key: 'rotate', since: 5, first: city('commons'), hiddenCards: [city('commons')] });
  const others = cards.map(({ key }) => key).filter((key) => key !== city('commons'));
  for (const key of others.slice(1)) record = changeSelection('guest', record, { hideCard: key }, now);
  const before = structuredClone(record);
  expect(() => changeSelection('guest', record, { hideCard: others[0] }, now)).toThrow('Keep at least one card for daily rotation.');
  expect(record).toEqual(before);
  expect(changeSelection('guest', record, { restoreCards: true }, now)).not.toHaveProperty('hiddenCards');

  const photo = { photo: PHOTO, key: 'photo', pinned: city('commons') };
  expect(currentCard('guest', changeSelection('guest', photo, { hideCard: city('commons') }, now), now).key).toBe('photo');
});

test.each([
  [{ hideCard: 'nothing' }, 'Choose an offered background.'],
  [{ key: 'photo' }, 'Choose an available background.'],
  [{ key: 'nothing' }, 'Choose an available background.'],
  [{ key: city('commons') }, 'Choose an available background.'],
  [{}, 'Choose an available background.'],
])('%j is refused', (change, words) =>
  expect(() => changeSelection('guest', { hiddenCards: [city('commons')] }, change)).toThrow(
    expect.objectContaining({ message: words, status: 400 }),
  ),
);
