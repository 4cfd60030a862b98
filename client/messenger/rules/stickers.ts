// What the sticker sheet and the server say to each other.

/** A ready-made pack. */
export interface StickerPack {
  id: string;
  name: string;
  stickers: { id: string; image: string; label: string }[];
}

/** One of a member's own stickers. */
export interface MemberSticker {
  /** `library:` begins that of a ready-made sticker, which is sent as it comes and never becomes one's own. */
  id: string;
  image: string;
  label: string;
  /** Where it came from. */
  credit?: string;
  kind?: '3d';
  /** Without one it is ready. */
  state?: 'working' | 'ready' | 'failed';
  /** Why it failed. */
  error?: string;
}

export interface StickerSearchResult {
  /** `giphy:` begins those of the provider of moving pictures, who wants to be named. */
  id: string;
  thumbnail: string;
  title: string;
  credit?: string;
}

/** How a sticker comes about. */
export const WAYS = ['internet', 'picture', 'avatar', '3d', 'ai'] as const;
export type StickerWay = (typeof WAYS)[number];

export interface StickerPacksAnswer {
  packs: StickerPack[];
}
export interface OwnStickersAnswer {
  stickers: MemberSticker[];
  /** The server makes stickers that turn. */
  make3d: boolean;
  /** The server paints stickers from words. */
  makeAi: boolean;
}
export interface StickerAnswer {
  sticker: MemberSticker;
}
export interface StickerResultsAnswer {
  results: StickerSearchResult[];
}

/** The moods that moving pictures are found by. */
export const GIF_MOODS = ['Hi', 'Haha', 'Love', 'Thanks', 'Wow', 'Yes', 'Party', 'Good morning'] as const;

export const isReadyMade = ({ id }: Pick<MemberSticker, 'id'>): boolean => id.startsWith('library:');
const LARGEST_KEPT = 8 * 1024 * 1024;

/** What becomes of a file that was chosen for a sticker: a whole pack, whatever was to be made of it; the file as it is; or a smaller photo. */
export function useOf({ name, type, size }: Pick<File, 'name' | 'type' | 'size'>, way: string): 'pack' | 'as it is' | 'smaller' {
  if (/\.(?:wastickers|zip)$/i.test(name)) return 'pack';
  return way === 'picture' && /^image\/(?:png|gif|webp)$/.test(type) && size <= LARGEST_KEPT ? 'as it is' : 'smaller';
}

/** The picture that stands for a moving one where nothing should move. */
export function stillOf(image: string): string {
  if (image.startsWith('/api/sticker-pictures/')) return `${image}?still`;
  return image.startsWith('/stickers/moving/') ? image.replace(/\.webp$/, '-still.webp') : image;
}
