/** The popup in which a page shows its articles. Only pages that have the popup have it. */
export interface PressWidgetBridge {
  /** False when the page has no copy of that article. */
  open(slug: string): boolean;
  close(): void;
}

declare global {
  interface Window {
    PressWidget?: PressWidgetBridge;
  }
}
