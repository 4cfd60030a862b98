// Files as the server takes them, and as the page shows them before they are sent.
import { h } from '#ui/h.ts';

/** A file that the page holds: its bytes as text, as they travel, or the file itself. */
export interface FileItem {
  contentBase64?: string;
  file?: File;
  contentType?: string;
  type?: string;
}

/** What a file field takes as if it had been chosen there. */
export function fileList(files: Iterable<File>): FileList {
  const chosen = new DataTransfer();
  for (const file of files) chosen.items.add(file);
  return chosen.files;
}

const PICTURE_FILE = /^image\/(?:png|jpe?g|gif|webp)$/i;

/** A chosen picture as a data address. */
export async function readImageDataUrl(file: File | undefined): Promise<string> {
  if (!file || !PICTURE_FILE.test(file.type)) throw new Error('Choose a PNG, JPEG, GIF or WebP image');
  return `data:${file.type};base64,${await fileBase64(file).catch(() => {
    throw new Error(`${file.name} could not be read`);
  })}`;
}

/** Whole groups of three bytes, so that the parts fit together. */
const PART = 3 * 1024 * 1024;

/** The file's bytes in base64, without any prefix. Read in parts: a large file as one address would stand in memory three times. */
export async function fileBase64(file: File): Promise<string> {
  const parts: string[] = [];
  for (let start = 0; start < file.size; start += PART) parts.push(await partBase64(file, file.slice(start, start + PART)));
  return parts.join('');
}

function partBase64(file: File, part: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(';base64,')[1] ?? '');
    reader.onerror = () => reject(new Error(`Could not read ${file.name}`));
    reader.readAsDataURL(part);
  });
}

export function base64Blob(item: FileItem): Blob {
  if (item.file) return item.file;
  const text = atob(item.contentBase64 ?? '');
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index);
  return new Blob([bytes], { type: item.contentType || item.type || 'application/octet-stream' });
}

const previews = new WeakMap<FileItem, string>();

/** The address under which the page can show an item; the same until it is revoked. */
export function attachmentPreviewUrl(item: FileItem): string {
  let address = previews.get(item);
  if (!address) {
    address = URL.createObjectURL(base64Blob(item));
    previews.set(item, address);
  }
  return address;
}

/** Lets go of the previews of items that leave the page. */
export function revokeAttachmentPreviews(items: readonly FileItem[] | undefined): void {
  for (const item of items ?? []) {
    const address = previews.get(item);
    if (address) URL.revokeObjectURL(address);
    previews.delete(item);
  }
}

/** Saves a file that the page itself holds to the device. */
export function saveToDevice(file: Blob, name: string): void {
  const address = URL.createObjectURL(file);
  h('a', { href: address, download: name }).click();
  // The browser reads it after this turn.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}
