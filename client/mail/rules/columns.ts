// How wide the folders and the message list stand beside the open message.

export interface ColumnGrip {
  name: 'folders' | 'list';
  /** Where the device keeps its width. */
  storageKey: string;
  widest: number;
  closesBelow: number;
  label: string;
}

export const COLUMN_GRIPS: readonly ColumnGrip[] = [
  { name: 'folders', storageKey: 'zunt-mail-folders', widest: 360, closesBelow: 56, label: 'Resize the folders' },
  { name: 'list', storageKey: 'zunt-mail-list', widest: 900, closesBelow: 120, label: 'Resize the message list' },
];

/** The open message keeps at least this much. */
const READER_LEAST = 280;

export const widestColumn = ({ name, widest }: ColumnGrip, viewWidth: number): number =>
  name === 'list' ? Math.max(0, Math.min(widest, viewWidth - READER_LEAST)) : widest;

/** What a column comes to rest at: closed when it was made very narrow. */
export const settledWidth = (grip: ColumnGrip, width: number, viewWidth: number): number =>
  width < grip.closesBelow ? 0 : Math.round(Math.min(width, widestColumn(grip, viewWidth)));

/** A kept width; undefined for the page's own split. */
export function readWidth(kept: string | null): number | undefined {
  const width = kept?.trim() ? Number(kept) : Number.NaN;
  return width >= 0 && Number.isFinite(width) ? width : undefined;
}
