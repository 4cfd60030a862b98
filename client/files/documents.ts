// The documents that people filed: loaded for "Shared" and the page's search.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import type { DocumentsAnswer } from './rules/filed-documents.ts';
import { state } from './state.ts';
import { storeMailbox } from './store-mailbox.ts';

export async function loadDocumentList(): Promise<boolean> {
  const profile = storeMailbox();
  try {
    const { documents = [] } = await api<Partial<DocumentsAnswer>>(`/api/documents?profile=${encodeURIComponent(profile)}`);
    // The person has moved on to another mailbox.
    if (profile !== storeMailbox()) return false;
    Object.assign(state, { documents, documentsProfile: profile });
    return true;
  } catch (failure) {
    if (profile !== storeMailbox()) return false;
    state.unreadDocuments = profile;
    toast((failure as Error).message, 'error');
    return false;
  }
}
