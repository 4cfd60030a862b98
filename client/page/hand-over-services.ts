export interface HandOverServices {
  /** Waits for a file that another window keeps under this key, and fills the composer with it. */
  takeAttachment(key: string): unknown;
}

declare module './services.ts' {
  interface Services {
    handOvers: HandOverServices;
  }
}
