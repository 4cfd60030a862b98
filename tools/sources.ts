import { readdirSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';

/** Every file below a folder, named alike on every system. */
export function sourcesOf(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).replaceAll(sep, '/'));
}

/** When anything below these folders was last changed. */
export function newestChange(places: string[]): number {
  return Math.max(
    ...places.flatMap((place) => (statSync(place).isDirectory() ? sourcesOf(place) : [place])).map((file) => statSync(file).mtimeMs),
  );
}
