// Text that no longer fits on a page flows to the next one, and back when there is room again.

/** The pages are put in order once nothing has changed for a moment. */
export function scheduleLetterRepagination(): void {}

/** Puts the pages in order now, if that was still to come: before they are drawn, say. */
export function flushLetterRepagination(): void {}

/** Puts all pages in order now, after their content was replaced. */
export function repaginateLetterDocument(): void {}
