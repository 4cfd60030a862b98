// The system with every saved change in the browser at once: pages come from their sources, the server's routes from `platform/`.
import { createServer as createHttpServer } from 'node:http';
import { getRequestListener } from '@hono/node-server';
import { createServer } from 'vite';
import { createApp } from '../platform/server/app.ts';
import { holdFolder } from '../platform/server/base/data/data-folder.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import { builtFile, type Site } from '../platform/server/base/site/site.ts';
import { refusePort } from '../platform/server/base/start-refusal.ts';
import { openPlatform, sayReady } from '../platform/server/start.ts';
import { describePages } from './describe-pages.ts';
import { pageFile, pageSource } from './markup.ts';
import { buildFixed, fragments, icons } from './page-build.ts';

const FIXED = '.build/dev';

describePages();
const settings = readSettings(process.env);
const http = createHttpServer();
const vite = await createServer({
  configFile: false,
  appType: 'custom',
  publicDir: false,
  plugins: [fragments(), icons()],
  // What is built and the platform's data are no sources.
  server: { middlewareMode: true, hmr: { server: http }, watch: { ignored: ['**/.build/**', '**/.data/**'] } },
});
vite.watcher.on('change', (file) => {
  if (file.endsWith('.html')) describePages();
});

const site: Site = {
  markup: (page) => vite.transformIndexHtml(`/${pageFile(page)}`, pageSource(page).html),
  // Classic scripts have no modules, so they are built anew each time they are asked for.
  fixed: async (address, kind) => (await buildFixed(address, FIXED))[kind],
  // They are whole as they are: as sources they would get imports, which such a script can't have.
  file: (path, asked) => builtFile(FIXED, path, asked),
};
holdFolder(settings.dataFolder);
const platform = openPlatform(settings, site);
const answer = getRequestListener(createApp(platform).fetch);
http.on('request', (request, response) => {
  vite.middlewares(request, response, () => void answer(request, response));
});
await new Promise<void>((resolve, reject) => {
  http.on('error', (failure) => reject(refusePort(failure, 'PORT', settings.port)));
  http.listen(settings.port, settings.host, resolve);
});
sayReady(platform, ', and follows every saved change');
