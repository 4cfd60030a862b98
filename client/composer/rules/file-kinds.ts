// What becomes of a file that somebody gives a message, and what its card says.

import { isPictureFile } from '#page/rules/picture-names.ts';

export type ShownKind = 'picture' | 'pdf' | 'video';

interface NamedFile {
  name: string;
  type: string;
}

/** How a file stands in the text; none for a file that has a card below it. */
export function shownKind(file: NamedFile): ShownKind | undefined {
  const { name, type } = file;
  if (isPictureFile(file)) return 'picture';
  if (type === 'application/pdf' || /\.pdf$/i.test(name)) return 'pdf';
  if (/^video\//i.test(type) || /\.(?:mp4|mov|m4v|webm)$/i.test(name)) return 'video';
  return undefined;
}

/** The subject that a file gives a message without one. */
export const subjectFrom = (name: string): string => name.replace(/\.[a-z\d]{1,5}$/i, '').slice(0, 200);

const LONGEST_NAME = 180;
/** A name that is too long keeps its ending, by which programs know the file. */
export function shortName(name: string): string {
  const [ending = ''] = /\.[a-z\d]{1,5}$/i.exec(name) ?? [];
  return name.length > LONGEST_NAME ? name.slice(0, LONGEST_NAME - ending.length) + ending : name;
}
