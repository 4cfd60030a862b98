export interface LetterServices {
  /** Opens the Letter Creator at its templates. */
  openLetterGallery(): unknown;
}

declare module '../page/services.ts' {
  interface Services {
    letter: LetterServices;
  }
}
