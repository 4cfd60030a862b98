import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createSecureServer } from 'node:http2';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { type ServerType, serve } from '@hono/node-server';
import { generate } from 'selfsigned';
import { createApp } from './app.ts';
import { bringUpToDate, inOneStep, openDatabase, row, run } from './base/database.ts';
import { answeredRequests } from './base/once.ts';
import type { Platform } from './base/platform.ts';
import { sessions } from './base/sessions.ts';
import { filesFolder, type Settings } from './base/settings.ts';
import { builtSite, type Site } from './base/site.ts';
import { unnamedFiles } from './base/unnamed-files.ts';
import { firstWayIn } from './provisioning/first-administrator.ts';
import { subsystems } from './subsystems.ts';

/** Opens the data folder, brings its tables up to date and adds the example data that it has not had yet. */
export function openPlatform(settings: Settings, site: Site): Platform {
  const database = openDatabase(settings.dataFolder);
  mkdirSync(filesFolder(settings), { recursive: true });
  const platform = { settings, database, site };
  for (const { name, tables } of [sessions, answeredRequests, unnamedFiles, ...subsystems]) bringUpToDate(database, name, tables);
  if (settings.exampleData) seed(platform);
  return platform;
}

function seed(platform: Platform): void {
  platform.database.exec('create table if not exists seeded (subsystem text primary key)');
  for (const subsystem of subsystems) {
    if (!subsystem.seed || row(platform.database, 'select 1 from seeded where subsystem = ?', subsystem.name)) continue;
    inOneStep(platform.database, () => {
      subsystem.seed?.(platform);
      run(platform.database, 'insert into seeded values (?)', subsystem.name);
    });
  }
}

/** Also how to come in, while nobody can. */
export function sayReady(platform: Platform, more = ''): void {
  const { exampleData, administrator, port } = platform.settings;
  const address = `http://localhost:${port}`;
  console.log(`ZUNT is ready at ${address}${more}`);
  const wayIn = exampleData ? '' : firstWayIn(platform);
  if (wayIn) console.log(`The administrator, ${administrator}, comes in once by ${address}${wayIn}`);
}

/** A film takes longer than the five minutes that a request may usually last. Its headers must still come within one. */
const PATIENT = { requestTimeout: 0, headersTimeout: 60_000 };

export async function startPlatform(settings: Settings, site: Site = builtSite(settings.webFolder)): Promise<ServerType> {
  // Cookies carry the port, so a free port must be known before the first answer.
  const platform = openPlatform(settings, site);
  const { fetch } = createApp(platform);
  const server = await new Promise<ServerType>((resolve, reject) => {
    const starting = serve({ fetch, port: settings.port, hostname: settings.host, serverOptions: PATIENT }, () => resolve(starting));
    starting.on('error', reject);
  });
  settings.port = (server.address() as AddressInfo).port;
  sayReady(platform);
  if (settings.httpsPort !== undefined) {
    const serverOptions = { ...PATIENT, ...(await certificate(settings.dataFolder)), allowHTTP1: true };
    serve({ fetch, port: settings.httpsPort, hostname: settings.host, createServer: createSecureServer, serverOptions }, ({ port }) => {
      console.log(`         and at https://localhost:${port}`);
    });
  }
  return server;
}

async function certificate(folder: string): Promise<{ key: string; cert: string }> {
  const file = join(folder, 'certificate.json');
  if (!existsSync(file)) {
    const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], { keySize: 2048 });
    writeFileSync(file, JSON.stringify({ key, cert }), { mode: 0o600 });
  }
  return JSON.parse(readFileSync(file, 'utf8'));
}
