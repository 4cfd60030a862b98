// The documents that people filed: loaded for "Shared" and the page's search.
import { api } from '#page/api.ts';
import { toast } from '#page/toast.ts';
import type { DocumentsAnswer } from './rules/filed-documents.ts';
import { state } from './state.ts';
import { storeMailbox } from './store-mailbox.ts';

let coming = 0;
/** A list is on its way: what is shared is not known yet. */
export const isListComing = (): boolean => coming > 0;

export async function loadDocumentList(): Promise<boolean> {
  const profile = storeMailbox();
  coming += 1;
  try {
    const { documents = [] } = await api<Partial<DocumentsAnswer>>(`/api/documents?profile=${encodeURIComponent(profile)}`);
    // The person has moved on to another mailbox.
    if (profile !== storeMailbox()) return false;
    Object.assign(state, { documents, documentsProfile: profile });
    return true;
  } catch (failure) {
    if (profile === storeMailbox()) toast((failure as Error).message, 'error');
    return false;
  } finally {
    coming -= 1;
  }
}
