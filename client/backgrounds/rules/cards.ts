// The thirty pictures that can lie behind somebody's chats. Their order is where every owner's own order begins, so it never changes.

export type Scene = 'snow' | 'aurora';

export interface BackgroundCard {
  key: string;
  label: string;
  tone: 'light' | 'dark';
  kind: 'picture';
  /** Addresses of the whole picture and of the small one. */
  value: string;
  thumbnail: string;
  /** What moves over it. */
  effect?: Scene;
}

const CITY = {
  'first-light': 'First Light',
  'tidal-gardens': 'Tidal Gardens',
  'orchard-line': 'The Orchard Line',
  commons: 'A Table for All',
  'water-library': 'The Water Library',
  'repair-arcade': 'The Repair Arcade',
  'rain-courtyard': 'After the Rain',
  'living-bridge': 'The Living Bridge',
  'seed-vault': 'Seeds for Tomorrow',
  'sun-foundry': 'The Sun Foundry',
  'reef-observatory': 'Reef Observatory',
  'wind-terraces': 'The Wind Terraces',
  'moon-market': 'Moon Market',
  'quiet-orbit': 'Quiet Orbit',
  'returning-home': 'Returning Home',
};

const WINTER: Record<string, [label: string, effect?: Scene]> = {
  'silvaplana-blue': ['Blue Hour in the Engadin', 'snow'],
  'engadin-window': ['The Engadin Window'],
  'st-moritz-lanterns': ['Lantern Walk in St. Moritz', 'snow'],
  'engadin-sleigh': ['The Winter Sleigh'],
  'tyrol-chapel': ['Advent at the Chapel', 'snow'],
  'hallstatt-water': ['Christmas on Lake Hallstatt'],
  'alpine-market': ['Candles at the Alpine Market', 'snow'],
  'arlberg-fireside': ['Fireside in the Arlberg'],
  'villa-first-snow': ['First Snow at the Villa', 'snow'],
  'villa-orangery': ['The Christmas Orangery'],
  'villa-courtyard': ['Snow in the Courtyard', 'snow'],
  'quebec-noel': ['Noël in Old Québec', 'snow'],
  'rockies-lake': ['A Lantern in the Rockies'],
  'laurentian-cabin': ['Christmas in the Laurentians', 'snow'],
  'yukon-aurora': ['Under the Yukon Aurora', 'aurora'],
};

function card(key: string, picture: string, label: string, effect?: Scene): BackgroundCard {
  const address = `/chat-ixo/city-art/${picture}-v1`;
  return {
    key,
    label,
    tone: 'dark',
    kind: 'picture',
    value: `${address}.webp`,
    thumbnail: `${address}-thumb.webp`,
    ...(effect && { effect }),
  };
}

export const cards: readonly BackgroundCard[] = [
  ...Object.entries(CITY).map(([id, label]) => card(`city-${id}`, id, label)),
  ...Object.entries(WINTER).map(([id, [label, effect]]) => card(`city-winter-${id}`, `winter-${id}`, label, effect)),
];

const byKey = new Map(cards.map((one) => [one.key, one]));
export const cardOf = (key: unknown): BackgroundCard | undefined => byKey.get(key as string);
