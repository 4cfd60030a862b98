import { initialsOf } from '../rules/call-inputs.ts';

/** Where somebody sends no picture, the first letters of their name stand in its place. */
export function showInitialsBehind(tile: HTMLElement, name: string): void {
  if (tile.ariaLabel === name) return;
  tile.ariaLabel = name;
  const letters = initialsOf(name).replace(/[<&]/g, '');
  const picture =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 240"><circle cx="120" cy="120" r="40" fill="#7f172a"/>` +
    `<text x="120" y="130" fill="#fff" font-family="system-ui,sans-serif" font-size="28" font-weight="600" text-anchor="middle">${letters}</text></svg>`;
  tile.style.backgroundImage = `url("data:image/svg+xml,${encodeURIComponent(picture)}")`;
}
