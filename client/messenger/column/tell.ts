/** Tells the office desk around the chat column. */
export function tellCockpit(type: string, detail: { key?: unknown; value?: unknown } = {}): void {
  try {
    parent.postMessage({ source: 'zunt-cockpit', type, ...detail }, location.origin);
  } catch {
    // The desk goes on without it.
  }
}
