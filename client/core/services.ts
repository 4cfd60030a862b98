export interface LandServices {
  /** Shows a page of the site in the land window of this page. */
  openLandFrame(path: string, title: string): unknown;
}

export interface HandOverServices {
  /** Waits for a file that another window keeps under this key, and fills the composer with it. */
  takeAttachment(key: string): unknown;
}

declare module '../page/services.ts' {
  interface Services {
    land: LandServices;
    handOvers: HandOverServices;
  }
}
