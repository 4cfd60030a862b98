// How a page comes to be: fragments are joined, the icons it uses put in, and its one script and one sheet built.
import { readFileSync } from 'node:fs';
import { basename, posix, resolve } from 'node:path';
import { build, createLogger, type InlineConfig, type Plugin } from 'vite';
import { FIXED_ADDRESSES } from '../pages/addresses.ts';
import { iconNames, iconsIn, symbolSheet } from './icons.ts';
import { joinFragments, pageFile } from './markup.ts';
import { sourcesOf } from './sources.ts';

/** Where the hashed files of the fixed addresses lie: `{ '/embed-bootstrap': { script: '/assets/…' } }`. */
export type FixedFiles = Record<string, { script?: string; sheet?: string }>;

/** Fetched with the sheet that names it, so that the first words are drawn in it and nothing moves when it comes. */
const TYPEFACE =
  '<link rel="preload" as="font" type="font/woff2" crossorigin href="/node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2">';

/** A long tag stands on several lines in the sources. What is sent has a blank there. */
const tagsOnOneLine = (html: string): string =>
  html.replace(/<(script|style)\b[\s\S]*?<\/\1>|<[a-z][^<>]*\n[^<>]*>/gi, (tag, isCode?: string) =>
    isCode ? tag : tag.replace(/("[^"]*"|'[^']*')|\s*\n\s*/g, (_, value?: string) => value ?? ' '),
  );

export function fragments(): Plugin {
  return {
    name: 'fragments',
    transformIndexHtml: {
      order: 'pre',
      handler: (html, { filename }) =>
        tagsOnOneLine(joinFragments({ html, file: filename })).replace('<link rel="stylesheet"', `${TYPEFACE}\n$&`),
    },
    handleHotUpdate({ file, server }) {
      if (file.endsWith('.html')) server.ws.send({ type: 'full-reload' });
    },
  };
}

/** Puts the symbols that a page's markup and modules mention in place of `<!-- icons -->`. */
export function icons(): Plugin {
  const mentioned = new Set<string>();
  let building = false;
  return {
    name: 'icons',
    configResolved: (config) => {
      building = config.command === 'build';
    },
    transform(code, id) {
      if (!id.includes('node_modules')) for (const name of iconsIn(code)) mentioned.add(name);
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html.replace('<!-- icons -->', () =>
          symbolSheet(building ? [...mentioned, ...iconsIn(html)] : iconNames().filter((name) => usedSomewhere(name))),
        ),
    },
  };
}

let everywhere: Set<string> | undefined;
/** While developing, a page carries every icon that any source mentions: its modules are not known yet. */
function usedSomewhere(name: string): boolean {
  everywhere ??= new Set(
    sourcesOf('client')
      .concat(sourcesOf('pages'))
      .flatMap((file) => iconsIn(readFileSync(file, 'utf8'))),
  );
  return everywhere.has(name);
}

function fixedScripts(fixed: FixedFiles): Plugin {
  return {
    name: 'fixed-scripts',
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html.replace(/(<script[^>]*\ssrc=")([^"]+)("[^>]*>)/g, (tag, before: string, address: string, after: string) => {
          const file = fixed[address]?.script;
          return file ? before + file + after : tag;
        }),
    },
  };
}

const PRELOAD = 'export const __vitePreload =';

/** What is loaded on first use is loaded patiently on a bad line; see `bring-files.ts`. */
function patientImports(): Plugin {
  let files = new Set<string>();
  return {
    name: 'patient-imports',
    enforce: 'post',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // A module that needs no others is fetched as well. Of one that only brings a sheet nothing else is left.
          resolveDependencies: (file, others) => (others.length || !files.has(file) ? others : [file]),
        },
      },
    }),
    transform(code, id) {
      if (!id.endsWith('vite/preload-helper.js')) return undefined;
      if (!code.includes(PRELOAD)) throw new Error('Vite loads modules in another way now.');
      return [
        `import { loadPatiently } from ${JSON.stringify(resolve('client/page/waiting/bring-files.ts'))};`,
        code.replace(PRELOAD, 'const preload ='),
        `${PRELOAD} (load, files, from) => loadPatiently(files, () => preload(load, files, from));`,
      ].join('\n');
    },
    generateBundle(_, bundle) {
      files = new Set(Object.keys(bundle));
    },
  };
}

const log = createLogger('warn');
const { warnOnce } = log;
log.warnOnce = (text, options) => {
  // Pictures whose address never changes are served as they are.
  if (!text.includes('resolved at runtime')) warnOnce(text, options);
};

/** The oldest that the README names. */
const BROWSERS = ['safari17.4', 'firefox127', 'chrome126'];
const shared = { configFile: false, customLogger: log, logLevel: 'warn', root: resolve('.'), publicDir: false } satisfies InlineConfig;
/** How long a part of the build took is nothing to tell whoever starts the system. */
const checks = { pluginTimings: false, bundlerTimings: false };
/** In kB, of the pages that show things in space. */
const LARGEST_SCRIPT = 1000;

export async function buildPage(page: string, outDir: string, fixed: FixedFiles): Promise<void> {
  await build({
    ...shared,
    plugins: [fragments(), icons(), fixedScripts(fixed), patientImports()],
    build: {
      target: BROWSERS,
      outDir,
      emptyOutDir: false,
      manifest: `manifests/${page}.json`,
      chunkSizeWarningLimit: LARGEST_SCRIPT,
      rolldownOptions: { checks, input: { [page]: pageFile(page) } },
    },
  });
}

/** One script, or one sheet, for each fixed address. */
export async function buildFixed(address: string, outDir: string): Promise<FixedFiles[string]> {
  const { script, sheet, isModule } = FIXED_ADDRESSES[address]!;
  const files: FixedFiles[string] = {};
  for (const [kind, source] of [
    ['script', script],
    ['sheet', sheet],
  ] as const) {
    if (!source) continue;
    const result = await build({
      ...shared,
      // A classic script has no address of its own that it could ask for; packages ask under Node.js alone.
      define: kind === 'script' ? { 'import.meta.url': '""', 'import.meta.resolve': 'undefined' } : {},
      build: {
        target: BROWSERS,
        outDir,
        emptyOutDir: false,
        chunkSizeWarningLimit: LARGEST_SCRIPT,
        rolldownOptions: {
          checks,
          input: source,
          // In the folder of its address, by which pages know it again whatever its hash.
          ...(isModule && { preserveEntrySignatures: 'strict' }),
          output:
            kind === 'script'
              ? { format: isModule ? 'es' : 'iife', entryFileNames: posix.join('assets', posix.dirname(address), '[name]-[hash].js') }
              : {},
        },
      },
    });
    const { output } = (Array.isArray(result) ? result[0] : result) as { output: { fileName: string }[] };
    const ending = kind === 'script' ? '.js' : '.css';
    const name = basename(source).replace(/\.\w+$/, '');
    const file = output.find(({ fileName }) => fileName.endsWith(ending) && basename(fileName).startsWith(name));
    if (!file) throw new Error(`${address} has no ${kind} after the build.`);
    files[kind] = `/${file.fileName}`;
  }
  return files;
}
