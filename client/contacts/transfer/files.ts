// Contacts out of files that a person picks.
import { toast } from '#page/drawing/toast.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { parseCsvContacts } from '../rules/csv-reading.ts';
import { fileText, type ImportInput } from '../rules/import-input.ts';
import { parseVcards } from '../rules/vcard-reading.ts';
import { keepingAwake } from './awake.ts';
import { toggleContactSyncMenu } from './menu.ts';
import { openContactImportReview } from './review.ts';

const isCsv = (name: string, text: string): boolean => /\.csv$/i.test(name) || !(/\.vcf$/i.test(name) || /BEGIN:VCARD/i.test(text));

/** Who picked the wrong file picks again before it is read. */
const picks = newest();

export async function importVcard(files: readonly File[]): Promise<void> {
  if (files.length === 0) return;
  const isNewest = picks();
  try {
    const found: ImportInput[] = [];
    for (const file of files) {
      const text = fileText(new Uint8Array(await file.arrayBuffer()));
      await keepingAwake(isCsv(file.name, text) ? parseCsvContacts(text) : parseVcards(text), (entry) => found.push(entry));
    }
    if (found.length > 0) await openContactImportReview(found, isNewest);
    else toast('The selected file contains no contacts Z.U.N.T could read', 'error');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

export function importPickedFiles(): Promise<void> {
  const field = $('#contactVcardFile');
  const files = [...(field.files ?? [])];
  // The same file can be picked again.
  field.value = '';
  // It took half of the list's room.
  if (files.length > 0) toggleContactSyncMenu(false);
  return importVcard(files);
}
