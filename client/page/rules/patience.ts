/** An answer of which nothing comes for so long is lost. A large one takes as long as its line needs. */
export const SILENT_MS = 60_000;
/** After so long without a sign a request counts as swallowed by the line. */
export const HEARD_WITHIN_MS = 10_000;
/** Whatever is large needs longer on a poor line, so many characters each millisecond. */
const POOR_LINE = 2;

/** So long a request of this size may be on its way. */
export const answeredWithin = (size: number): number => SILENT_MS + Math.ceil(size / POOR_LINE);
/** So long one may be that can go again. */
export const heardWithin = (size: number): number => HEARD_WITHIN_MS + Math.ceil(size / POOR_LINE);
