// The server in one file, which starts in a fraction of the time that its five hundred modules take: each journey starts one.
import { dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, type Plugin } from 'vite';

/** Modules go on to find what lies beside their source. */
const ownPlace: Plugin = {
  name: 'own-place',
  transform: (code, id) =>
    code.includes('import.meta.')
      ? code
          .replaceAll('import.meta.dirname', JSON.stringify(dirname(id)))
          .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
      : null,
};

/** Packages are not put in: the file must stand in a folder of the project, from which they are found. */
export async function buildServer(outDir: string): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'warn',
    root: resolve('.'),
    publicDir: false,
    plugins: [ownPlace],
    build: {
      outDir,
      emptyOutDir: false,
      minify: false,
      ssr: true,
      target: 'node20',
      rolldownOptions: { input: { server: 'platform/server/main.ts' }, output: { entryFileNames: '[name].mjs', codeSplitting: false } },
    },
  });
}
