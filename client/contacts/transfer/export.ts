import { toast } from '#page/drawing/toast.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { isWholeBook, loadContacts } from '../address-book.ts';
import { contactAsSeen } from '../editor.ts';
import { contactCount } from '../rules/import-analysis.ts';
import { vcardFile } from '../rules/vcard-writing.ts';
import { state } from '../state.ts';

/** Saves the whole list as one file, whatever the search shows of it. */
export async function exportContacts(): Promise<void> {
  const { profile } = state;
  try {
    if (!isWholeBook()) await loadContacts({ propagate: true });
  } catch {
    // It was told already.
    return;
  }
  if (state.profile !== profile) return;
  const { contacts } = state;
  if (contacts.length === 0) {
    toast('There are no contacts to export', 'error');
    return;
  }
  saveToDevice(new Blob([vcardFile(contacts.map(contactAsSeen))], { type: 'text/vcard;charset=utf-8' }), 'zunt-contacts.vcf');
  toast(`${contactCount(contacts.length)} exported`);
}
