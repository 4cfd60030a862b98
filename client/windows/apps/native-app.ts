import type { PhoneApp, PhonePlugins } from './app-bridges.ts';

/** The plugins of the phone app that shows this page, or the page around it; undefined in a browser. */
export const nativeApp = (): PhonePlugins | undefined => phoneApp()?.plugins;

/** That app itself: its bridge can stand in the page around alone. */
export function phoneApp(): PhoneApp | undefined {
  for (const page of [window, window.parent, window.top]) {
    try {
      if (page?.zuntPhone?.plugins) return page.zuntPhone;
    } catch {
      // A page of another site.
    }
  }
  return undefined;
}
