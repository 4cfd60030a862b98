const LONGEST_NAME = 160;

/** What a letter is called that nobody gave a name. */
export const UNNAMED = 'Corporate letter';

/** The file that a letter of this name is saved as. */
export function letterFileName(documentName: string): string {
  const name = documentName
    .trim()
    .replace(/\.pdf$/i, '')
    .replace(/[^\p{L}\p{M}\p{N}_. -]/gu, '_')
    .slice(0, LONGEST_NAME);
  return `${name || UNNAMED}.pdf`;
}
