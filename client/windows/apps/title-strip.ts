import type {} from './app-bridges.ts';

/** Makes the top edge of an installed app's window its title strip, where the platform leaves that edge to the page. */
export function showTitleBar(): void {
  const overlay = navigator.windowControlsOverlay;
  if (!overlay || window !== window.top) return;
  const keep = (): void => void import('./title-strip-layers.ts').then(({ keepTitleStrip }) => keepTitleStrip(overlay));
  // Every browser on a computer has the overlay; it shows, and tells so, in installed apps alone.
  if (overlay.visible) keep();
  else overlay.addEventListener('geometrychange', keep, { once: true });
}
