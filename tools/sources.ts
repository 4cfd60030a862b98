import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Every file below a folder. */
export function sourcesOf(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
}

/** When anything below these folders was last changed. */
export function newestChange(places: string[]): number {
  return Math.max(
    ...places.flatMap((place) => (statSync(place).isDirectory() ? sourcesOf(place) : [place])).map((file) => statSync(file).mtimeMs),
  );
}
