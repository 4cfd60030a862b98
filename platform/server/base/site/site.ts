// The built pages and their files.
import { readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Asked } from '../platform.ts';
import { type FirstFiles, hasSheet, markupFor, withFirstFiles } from './first-files.ts';
import { isShownAhead, linksAhead } from './modules-ahead.ts';

export interface Site {
  /** A page's markup, as the build left it. */
  markup(page: string, asked: Asked): Promise<string>;
  /** Where the script or sheet of a fixed address lies now. */
  fixed(address: string, kind: 'script' | 'sheet'): Promise<string | undefined>;
  /** A built file, or undefined when there is none. */
  file(path: string, asked: Asked): Promise<Response | undefined>;
}

const TYPES: Record<string, string> = {
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.bcmap': 'application/octet-stream',
  '.pfb': 'application/octet-stream',
  '.ttf': 'font/ttf',
};

export function builtSite(folder: string): Site {
  const pages = new Map<string, Promise<FirstFiles>>();
  const text = (path: string): Promise<string> => readFile(join(folder, path), 'utf8');
  let mainSheet = '';
  const pageWithFiles = async (page: string): Promise<FirstFiles> => {
    const files = await withFirstFiles(await text(join('pages', page, 'index.html')), page === 'main', text);
    mainSheet ||= files.sheet;
    return files;
  };
  const ahead = new Map<string, Promise<string>>();
  const linksFor = async (shown: string): Promise<string> =>
    linksAhead(JSON.parse(await text(join('manifests', 'main.json'))) as Parameters<typeof linksAhead>[0], shown);
  const addresses = JSON.parse(readFileSync(join(folder, 'fixed.json'), 'utf8')) as Record<string, { script?: string; sheet?: string }>;
  return {
    async markup(page, asked) {
      if (!pages.has(page)) pages.set(page, pageWithFiles(page));
      const markup = markupFor(asked, await pages.get(page)!);
      const shown = page === 'main' ? (asked.req.query('embed') ?? '') : page;
      if (!isShownAhead(shown)) return markup;
      if (!ahead.has(shown)) ahead.set(shown, linksFor(shown));
      const links = await ahead.get(shown)!;
      // After the script that asks for the lists, which are small and come first.
      return markup.replace(/<body.*?<\/script>/s, (start) => start + links);
    },
    fixed: async (address, kind) => addresses[address]?.[kind],
    async file(path, asked) {
      const answer = await builtFile(folder, path, asked);
      if (path === mainSheet) answer?.headers.set('Set-Cookie', hasSheet(path));
      return answer;
    },
  };
}

/** Its name changes with what it holds. */
export async function builtFile(folder: string, path: string, asked: Asked): Promise<Response | undefined> {
  const type = TYPES[extname(path)];
  if (!type || !/^\/assets\/(?:[\w-][\w.-]*\/)*[\w-][\w.-]*$/.test(path)) return undefined;
  const headers = { 'Content-Type': type, 'Cache-Control': 'public, max-age=31536000, immutable', Vary: 'Accept-Encoding' };
  const source = join(folder, path);
  if (asked.req.header('Accept-Encoding')?.includes('br')) {
    const packed = await readIfThere(`${source}.br`);
    if (packed) return new Response(packed, { headers: { ...headers, 'Content-Encoding': 'br' } });
  }
  const plain = await readIfThere(source);
  return plain && new Response(plain, { headers });
}

async function readIfThere(path: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
  try {
    return new Uint8Array(await readFile(path));
  } catch {
    return undefined;
  }
}
