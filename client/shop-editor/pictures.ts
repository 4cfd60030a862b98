// Every picture of the editor comes through here: as a small copy, tried again while the server still makes it, and carried from one
// drawing to the next, so that nothing that is on screen is asked for again.
import { h } from '#ui/h.ts';
import { lookedAfter } from '#windows/lost/lost-pictures.ts';
import { $ } from './dom.ts';

/** Seconds until a picture that failed is asked for again. */
const AGAIN = [2, 4, 8, 15, 30];
/** So many of the repository's pictures are fetched at once: the line stays free for the page and for saving. */
const AT_ONCE = 3;
const TURN_MS = 30_000;

interface PictureOptions {
  class?: string;
  alt?: string;
  decoding?: 'async';
  loading?: 'lazy';
  /** Waits for its turn, and until it is in sight. */
  defer?: boolean;
  /** What is shown until the picture is there. */
  preview?(): string;
}

const withParameter = (address: string, parameter: string): string => `${address}${address.includes('?') ? '&' : '?'}${parameter}`;
const isOwn = (address: string): boolean => !!address && !/^(?:data:|blob:|https?:|\/\/)/i.test(address);

/** A picture's copy of that width. */
export const thumb = (address: string, width: number): string => (isOwn(address) ? withParameter(address, `w=${width}`) : address);

/** The small copy that the server makes as each picture comes in. */
export const browsing = (address: string, width = 160): string => (isOwn(address) ? `${thumb(address, width)}&browse=1` : address);

const tiles: { waiting: HTMLImageElement[]; busy: number } = { waiting: [], busy: 0 };

const sight =
  'IntersectionObserver' in window
    ? new IntersectionObserver(
        (reports) => {
          for (const { target, isIntersecting } of reports) {
            const picture = target as HTMLImageElement;
            picture.dataset.peSeen = isIntersecting ? '1' : '';
            if (isIntersecting && picture.dataset.peWait) tiles.waiting.push(picture);
          }
          nextTile();
        },
        { rootMargin: '120px' },
      )
    : undefined;

/** Gives turns to the repository's pictures that wait for one. */
function nextTile(): void {
  while (tiles.busy < AT_ONCE && tiles.waiting.length > 0) {
    const picture = tiles.waiting.shift()!;
    const address = picture.dataset.peWait;
    if (!picture.isConnected || !address || !picture.dataset.peSeen) continue;
    tiles.busy += 1;
    sight?.unobserve(picture);
    const turn = new AbortController();
    const end = (): void => {
      if (turn.signal.aborted) return;
      turn.abort();
      clearTimeout(timer);
      tiles.busy -= 1;
      nextTile();
    };
    const timer = setTimeout(end, TURN_MS);
    for (const kind of ['load', 'error']) picture.addEventListener(kind, end, { signal: turn.signal });
    delete picture.dataset.peWait;
    picture.src = address;
  }
}

export function loading(address: string, { defer, preview, ...attributes }: PictureOptions = {}): HTMLImageElement {
  const waits = !!defer && !!sight;
  const picture = h('img', { alt: '', draggable: 'false', ...attributes });
  const ask = (from: string): void => {
    if (waits) {
      picture.dataset.peWait = from;
      sight.observe(picture);
    } else picture.src = from;
  };
  picture.dataset.peLoading = '1';
  ask(address);
  const shown = preview?.();
  if (shown) {
    picture.style.backgroundImage = `url("${shown}")`;
    picture.dataset.pePreview = '1';
  }
  picture.addEventListener('load', () => {
    delete picture.dataset.peLoading;
    delete picture.dataset.pePreview;
    picture.style.backgroundImage = '';
  });
  lookedAfter.add(picture);
  let tries = 0;
  picture.addEventListener('error', () => {
    // Without an address there is no broken sign either.
    picture.removeAttribute('src');
    const wait = AGAIN[tries];
    if (wait === undefined) {
      delete picture.dataset.peLoading;
      return;
    }
    tries += 1;
    const again = withParameter(address, `again=${tries}`);
    setTimeout(() => picture.isConnected && ask(again), wait * 1000);
  });
  return picture;
}

interface Keeper {
  /** The picture as the last drawing had it, else a new one. */
  take(address: string, options?: PictureOptions): HTMLImageElement;
  /** Ends a drawing: what it did not take is asked for no longer. */
  done(): void;
}

type Held = Map<string, HTMLImageElement[]>;

const addresses = new WeakMap<HTMLImageElement, string>();

function hold(pictures: Held, address: string, picture: HTMLImageElement): void {
  const held = pictures.get(address);
  if (held) held.push(picture);
  else pictures.set(address, [picture]);
}

function takeFrom(pictures: Held, address: string, options: PictureOptions = {}): HTMLImageElement {
  const picture = pictures.get(address)?.shift() ?? loading(address, options);
  picture.className = options.class ?? '';
  addresses.set(picture, address);
  return picture;
}

function forget(pictures: Held): void {
  for (const left of pictures.values()) for (const picture of left) if (picture.dataset.peWait) sight?.unobserve(picture);
}

/** For what is drawn as a whole each time. */
function keeper(): Keeper {
  let before: Held = new Map();
  let now: Held = new Map();
  return {
    take(address, options) {
      const picture = takeFrom(before, address, options);
      hold(now, address, picture);
      return picture;
    },
    done() {
      forget(before);
      before = now;
      now = new Map();
    },
  };
}

/** For what is drawn part by part: a part drawn anew takes over the pictures of the one that it replaces. */
function partKeeper(): Keeper & { replace(part: ParentNode): void } {
  const free: Held = new Map();
  return {
    replace(part) {
      for (const picture of part.querySelectorAll('img')) {
        const address = addresses.get(picture);
        if (address) hold(free, address, picture);
      }
    },
    take: (address, options) => takeFrom(free, address, options),
    done() {
      forget(free);
      free.clear();
    },
  };
}

export const pagePictures = partKeeper();
export const panelPictures = partKeeper();
export const repositoryPictures = keeper();

/** The small picture that the repository already shows of a path, as an address of its own; empty when there is none. */
export function previewOf(path: string): string {
  const tile = [...$('#pePictureGrid').querySelectorAll<HTMLElement>('[data-path]')].find((one) => one.dataset.path === path);
  const picture = tile?.querySelector('img');
  if (!picture?.complete || !picture.naturalWidth) return '';
  try {
    const surface = h('canvas', { width: picture.naturalWidth, height: picture.naturalHeight });
    surface.getContext('2d')!.drawImage(picture, 0, 0);
    return surface.toDataURL('image/webp');
  } catch {
    return '';
  }
}
