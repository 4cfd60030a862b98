export interface FileServices {
  /** Loads the documents of the active mailbox; shows its own failure. */
  loadDocuments(): Promise<void>;
}

declare module '../page/services.ts' {
  interface Services {
    files: FileServices;
  }
}
