/** A letter is written in these, in this order. */
export const letterFontFamilies = ['Neo Sans', 'Aptos', 'Arial', 'Helvetica', 'Times New Roman', 'Georgia', 'Courier New'];
/** In points. */
export const letterFontSizes = [8, 9, 10, 11, 12, 14, 16, 18, 24, 36];

/** Pasted and dropped text takes a letter no further than this. */
export const LETTER_TEXT_LIMIT = 2_000_000;
