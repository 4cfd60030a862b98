import type { api } from '../page/api.ts';

export interface FileServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Loads the documents of the active mailbox; shows its own failure. */
  loadDocuments(): Promise<void>;
  /** Shows a document of the list. */
  previewDocument?(document: object): unknown;
  /** In the desktop app: keeps the documents on the computer too, once the person agreed. `profile` tells the active mailbox. */
  keepHome(page: { api: typeof api; profile(): string }): Promise<void>;
}

declare module '../page/services.ts' {
  interface Services {
    files: FileServices;
  }
}
