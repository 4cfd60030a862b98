// Which attachments a message shows as pictures in its text. Those need no card of their own.

/** What a picture in the text says of the file it stands for. */
export interface TextPicture {
  /** The file's name, as the sender's composer wrote it down. */
  marker?: string;
  alternative?: string;
}

const stem = (name: string): string => name.replace(/\.pdf$/i, '').slice(0, 120);
const plain = (name: string): string => name.replace(/[^a-z0-9._ -]/gi, '_');

/** Whether a picture's alternative text is a PDF's name. Either may be written in plain letters, with an underscore for each other one. */
function isNameOf(alternative: string, name: string): boolean {
  const [written, own] = [stem(alternative), stem(name)];
  return written === own || written === plain(own) || plain(written) === own;
}

/** Finds the picture of each file that has one. A name that two files share stands for neither. */
export function filesShownInside<File extends { name?: string }, Picture extends TextPicture>(
  files: readonly File[],
  pictures: readonly Picture[],
): Map<File, Picture> {
  const shown = new Map<File, Picture>();
  for (const file of files) {
    const { name } = file;
    if (!name || files.some((other) => other !== file && other.name === name)) continue;
    const picture =
      pictures.find(({ marker }) => marker === name) ??
      (/\.pdf$/i.test(name) ? pictures.find(({ alternative }) => alternative && isNameOf(alternative, name)) : undefined);
    if (picture) shown.set(file, picture);
  }
  return shown;
}
