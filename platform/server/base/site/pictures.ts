// Pictures whose address never changes, because sheets, messages and other pages name it: `pictures/glass-ten/bank.webp` stands
// at `/glass-ten/bank.webp`.
import { readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative, resolve, sep } from 'node:path';
import { forGuests } from '../people/access.ts';
import type { App } from '../platform.ts';
import { answerUnlessKept } from './unchanged.ts';

const FOLDER = resolve(import.meta.dirname, '../../../../pictures');
const TYPES: Record<string, string> = {
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.glb': 'model/gltf-binary',
};

export function pictureRoutes(app: App): void {
  for (const entry of readdirSync(FOLDER, { recursive: true, withFileTypes: true })) {
    const type = TYPES[extname(entry.name)];
    if (!entry.isFile() || !type) continue;
    const file = join(entry.parentPath, entry.name);
    const picture = new Uint8Array(readFileSync(file));
    app.get(`/${relative(FOLDER, file).split(sep).join('/')}`, forGuests, (asked) =>
      answerUnlessKept(asked, picture, { 'Content-Type': type, 'Cache-Control': 'public, max-age=86400' }),
    );
  }
}
