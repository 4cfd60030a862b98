export const TEXT_MIN = 80;
export const TEXT_MAX = 160;
export const TEXT_STEP = 5;

/** The chat's text size in percent that is closest to what is asked for. */
export function textPercent(asked: number | string | null): number {
  const size = Math.round(Number(asked) / TEXT_STEP) * TEXT_STEP;
  return size ? Math.min(TEXT_MAX, Math.max(TEXT_MIN, size)) : 100;
}

/** How high the writing box may grow in a conversation of this height. */
export const mostHeight = (conversation: number): number => Math.max(96, Math.round(conversation * 0.45));

/** The words need more than one line and a half, and so the whole width of the box. */
export const isTall = (words: number, { line, padding }: { line: number; padding: number }): boolean => words > line * 1.5 + padding;
