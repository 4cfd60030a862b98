/** Writes each file of a request into the folder, and `mark` with its number in its place. `isWhole`: all of it was Base64. */
declare function takeFilesApart(
  source: string,
  folder: string,
  mark: string,
): { text: string; files: { part: string; digest: string; size: number; isWhole: boolean }[] };

export { takeFilesApart };
