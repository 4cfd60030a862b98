// How large a letter's pages are drawn.

/** Up to so many pages a letter is drawn at twice the size. */
const LETTER_SHARP_PAGE_LIMIT = 6;
/** On a picture 1190 pixels wide, which stands for the 21 cm of an A4 page. */
export const LETTER_PAGE_PX_PER_CM = 1190 / 21;

export const letterRenderWidth = (pageCount: number): number => (pageCount <= LETTER_SHARP_PAGE_LIMIT ? 2380 : 1190);
