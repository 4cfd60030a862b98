// The one file that can go with a question.

const MAX_BYTES = 10 * 1024 * 1024;
const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'gif', 'tif', 'tiff'];

export const READABLE_FILES = `application/pdf,.docx,${WORD},image/*`;

/** The file's own type, or the one that its name tells. */
export function attachmentType({ name, type }: { name: string; type: string }): string {
  if (type) return type;
  const ending = /\.(\w+)$/.exec(name.toLowerCase())?.[1] ?? '';
  if (ending === 'pdf') return 'application/pdf';
  if (ending === 'docx') return WORD;
  return PICTURES.includes(ending) ? `image/${ending === 'jpg' ? 'jpeg' : ending}` : '';
}

/** Why he can't take a file; '' when he can. */
export function refusedFile(file: { name: string; type: string; size: number }): string {
  const type = attachmentType(file);
  if (type !== 'application/pdf' && type !== WORD && !type.startsWith('image/'))
    return 'I can only read a PDF, Word (.docx), or image file here.';
  return file.size > MAX_BYTES ? 'That file is too large for me to read - 10 MB max.' : '';
}
