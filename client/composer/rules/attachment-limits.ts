// How much can travel with one message.
const MEGABYTE = 1024 * 1024;

const MOST_FILES = 20;
export const LARGEST_FILE = 50 * MEGABYTE;
const LARGEST_TOGETHER = 200 * MEGABYTE;
export const TOO_MANY_FILES = 'Select up to 20 attachments, maximum 50 MB each and 200 MB combined';

export function exceedsLimits(files: readonly { size: number }[]): boolean {
  const together = files.reduce((sum, { size }) => sum + size, 0);
  return files.length > MOST_FILES || files.some(({ size }) => size > LARGEST_FILE) || together > LARGEST_TOGETHER;
}
