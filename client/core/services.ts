export interface LandServices {
  /** Shows a page of the site in the land window of this page. */
  openLandFrame(path: string, title: string): unknown;
}

declare module '../page/services.ts' {
  interface Services {
    land: LandServices;
  }
}
