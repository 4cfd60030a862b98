import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { FIXED_ADDRESSES } from '../pages/addresses.ts';
import { describePages } from './describe-pages.ts';
import { pageNames } from './markup.ts';
import { buildFixed, buildPage, type FixedFiles } from './page-build.ts';
import { newestChange, sourcesOf } from './sources.ts';

const compress = promisify(brotliCompress);
const BUILT_FROM = ['client', 'pages', 'tools', 'package-lock.json'];

/** Builds every page into `outDir`. Files of earlier builds stay, for pages that are still open somewhere. */
async function buildAll(outDir: string): Promise<void> {
  describePages();
  // What is saved from now on belongs to the next build.
  const builtFrom = String(newestChange(BUILT_FROM));
  const fixed: FixedFiles = {};
  await Promise.all(Object.keys(FIXED_ADDRESSES).map(async (address) => (fixed[address] = await buildFixed(address, outDir))));
  mkdirSync(outDir, { recursive: true });
  writeFileSync(join(outDir, 'fixed.json'), JSON.stringify(fixed, null, 2));
  await Promise.all(pageNames().map((page) => buildPage(page, outDir, fixed)));
  copyPdfData(outDir);
  await compressAssets(join(outDir, 'assets'));
  writeFileSync(join(outDir, 'built'), builtFrom);
}

/** Fonts, character maps and decoders that the PDF renderer asks for by name. */
function copyPdfData(outDir: string): void {
  const source = 'node_modules/pdfjs-dist';
  const { version } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8')) as { version: string };
  for (const folder of ['cmaps', 'standard_fonts', 'wasm']) {
    cpSync(join(source, folder), join(outDir, 'assets', `pdfjs-${version}`, folder), { recursive: true });
  }
}

async function compressAssets(folder: string): Promise<void> {
  const files = new Set(sourcesOf(folder));
  await Promise.all(
    [...files]
      .filter((file) => /\.(js|mjs|css|svg|json|wasm)$/.test(file) && !files.has(`${file}.br`))
      .map(async (file) =>
        // Each is open by itself: some machines let a program open few files at once.
        writeFileSync(`${file}.br`, await compress(readFileSync(file), { params: { [constants.BROTLI_PARAM_QUALITY]: 11 } })),
      ),
  );
}

export async function buildWhenChanged(outDir: string): Promise<void> {
  let built = '';
  try {
    built = readFileSync(join(outDir, 'built'), 'utf8');
  } catch {
    // The first build.
  }
  if (built === String(newestChange(BUILT_FROM))) return;
  console.log('Building the pages…');
  await buildAll(outDir);
}
