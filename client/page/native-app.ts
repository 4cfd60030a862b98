import type { PhonePlugins } from '#windows/bridges.ts';

/** The plugins of the phone app that shows this page, or the page around it; undefined in a browser. */
export function nativeApp(): PhonePlugins | undefined {
  for (const page of [window, window.parent, window.top]) {
    try {
      if (page?.zuntPhone?.plugins) return page.zuntPhone.plugins;
    } catch {
      // A page of another site.
    }
  }
  return undefined;
}
