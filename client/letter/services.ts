export interface LetterServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the Letter Creator at its templates. */
  openLetterGallery(): unknown;
  openLetterCreator(): unknown;
  /** Brings the Letter Creator in line with the active mailbox. */
  bindLetterProfile(): unknown;
  /** The active mailbox's own template; empty when it has none. */
  activeLetterTemplateId: string;
  /** Takes a turn typed into the assistant; false when it cannot. */
  submitLetterIxoMessage(text: string): Promise<boolean>;
}

declare module '../page/services.ts' {
  interface Services {
    letter: LetterServices;
  }
}
