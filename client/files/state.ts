import { roomState } from '#page/state.ts';

export const state = roomState<'files'>({
  previewObjectUrl: '',
  storeMailbox: '',
  documents: [],
  documentsProfile: '',
  unreadDocuments: '',
});
