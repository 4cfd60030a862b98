import { APP_EMBED } from '../page-flags.ts';

/** Tells the page around a feature's own window what happened in it. Anywhere else it does nothing. */
export function tellEmbeddingPage(type: string, detail: Record<string, unknown> = {}): void {
  if (!APP_EMBED || window === window.top) return;
  try {
    parent.postMessage({ source: 'zunt-window', type, embed: APP_EMBED, ...detail }, location.origin);
  } catch {
    // Something in `detail` cannot be sent; the page around goes on without it.
  }
}
