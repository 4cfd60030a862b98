// Sizes and places in a members' conference.

export interface Size {
  width: number;
  height: number;
}

/** A background covers the picture, but is never blown up more than three times unless it would not fit otherwise. */
const MOST_ENLARGED = 3;
export function backgroundScale(picture: Size, surface: Size): number {
  const across = surface.width / picture.width;
  const down = surface.height / picture.height;
  return Math.min(Math.max(across, down), Math.max(Math.min(across, down), MOST_ENLARGED));
}

const SNAPSHOT_WIDTH = 640;
const MOST_IN_SNAPSHOT = 4;

interface SnapshotLayout extends Size {
  cells: (Size & { left: number; top: number })[];
}

/** The picture in a live invite: up to four of those who are there. */
export function snapshotLayout(videos: number): SnapshotLayout {
  const count = Math.min(videos, MOST_IN_SNAPSHOT);
  const columns = count > 1 ? 2 : 1;
  const width = Math.round(SNAPSHOT_WIDTH / columns);
  const height = Math.round((width * 9) / 16);
  return {
    width: columns * width,
    height: Math.ceil(count / columns) * height,
    cells: Array.from({ length: count }, (_, place) => ({
      width,
      height,
      left: (place % columns) * width,
      top: Math.floor(place / columns) * height,
    })),
  };
}

export const isOneAddress = (text: string): boolean => /^[^\s@,;<>]+@[^\s@,;<>]+\.[^\s@,;<>]+$/.test(text);

const WIDE = [1, 1, 2, 2, 2, 3, 3, 4, 4, 3, 4, 4, 4];
const UPRIGHT = [1, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2];

/** How many pictures stand beside each other; those of a shorter last row share its width. */
export const tileColumns = (tiles: number, isWide: boolean): number => (isWide ? WIDE : UPRIGHT)[tiles] ?? (isWide ? 4 : 2);

export const recordingName = (room: string, ended: Date): string => `ZUNT-${room}-${ended.toISOString().replaceAll(':', '-')}.webm`;
