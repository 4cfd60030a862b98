import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createSecureServer } from 'node:http2';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { type ServerType, serve } from '@hono/node-server';
import { generate } from 'selfsigned';
import { createApp } from './app.ts';
import { holdFolder, holdsExamples } from './base/data/data-folder.ts';
import { bringUpToDate, inOneStep, openDatabase, row, run } from './base/data/database.ts';
import { dropParts } from './base/files/kept-files.ts';
import { unnamedFiles } from './base/files/unnamed-files.ts';
import { sessions } from './base/people/sessions.ts';
import type { Platform } from './base/platform.ts';
import { answeredRequests } from './base/requests/once.ts';
import { filesFolder, type Settings } from './base/settings.ts';
import { builtSite, type Site } from './base/site/site.ts';
import { opened, refusePort } from './base/start-refusal.ts';
import { EXAMPLE_PEOPLE } from './identity/identity.ts';
import { shutOutExamples } from './identity/shut-out.ts';
import { wayIn } from './provisioning/first-administrator.ts';
import { keptDomain } from './provisioning/house-domain.ts';
import { keepOrganisations } from './provisioning/house-organisations.ts';
import { closeToFormerMembers } from './provisioning/leaving.ts';
import { subsystems } from './subsystems.ts';

/** Opens the data folder, brings its tables up to date and adds the example data that it has not had yet. */
export function openPlatform(settings: Settings, site: Site): Platform {
  const database = openDatabase(settings.dataFolder);
  const examplePeople = EXAMPLE_PEOPLE.map(({ id }) => id);
  settings.exampleData = holdsExamples(database, settings.dataFolder, settings.wantsExamples, examplePeople);
  mkdirSync(filesFolder(settings), { recursive: true });
  dropParts(settings);
  const platform = { settings, database, site };
  for (const { name, tables } of [sessions, answeredRequests, unnamedFiles, ...subsystems]) bringUpToDate(database, name, tables);
  if (settings.exampleData) seed(platform);
  else {
    shutOutExamples(platform);
    settings.memberDomain = keptDomain(platform);
    keepOrganisations(platform);
    closeToFormerMembers(platform);
  }
  return platform;
}

function seed(platform: Platform): void {
  const { database } = platform;
  database.exec('create table if not exists seeded (subsystem text primary key)');
  const isNew = !row(database, 'select 1 from seeded');
  const note = (name: string) => run(database, 'insert into seeded values (?)', name);
  for (const { name, seed: add } of subsystems) {
    if (!add || row(database, 'select 1 from seeded where subsystem = ?', name)) continue;
    try {
      inOneStep(database, () => {
        add(platform);
        note(name);
      });
    } catch (failure) {
      if (isNew) throw failure;
      // Somebody whom they name may be gone.
      console.warn(`The examples of ${name} are left out:`, failure);
      note(name);
    }
  }
}

/** What stands in the address bar. A server for all addresses is reached by this machine's own name. */
function ownAddress({ host, port }: Settings, scheme = 'http'): string {
  const name = ['0.0.0.0', '::', ''].includes(host) ? 'localhost' : host;
  return `${scheme}://${name.includes(':') ? `[${name}]` : name}:${port}`;
}

/** Also how to come in, while nobody can. */
export function sayReady(platform: Platform, more = ''): void {
  const address = ownAddress(platform.settings);
  // It can refuse the start.
  const found = platform.settings.exampleData ? undefined : wayIn(platform);
  console.log(`ZUNT is ready at ${address}${more}`);
  if (found) console.log(`The administrator, ${found.address}, comes in once by ${address}${found.path}`);
}

/** A film takes longer than the five minutes that a request may usually last. Its headers must still come within one. */
const PATIENT = { requestTimeout: 0, headersTimeout: 60_000 };

export async function startPlatform(settings: Settings, site: Site = builtSite(settings.webFolder)): Promise<ServerType> {
  // Cookies carry the port, so a free port must be known before the first answer.
  const platform = opened(settings.dataFolder, () => {
    holdFolder(settings.dataFolder);
    return openPlatform(settings, site);
  });
  const { fetch } = createApp(platform);
  const server = await new Promise<ServerType>((resolve, reject) => {
    const starting = serve({ fetch, port: settings.port, hostname: settings.host, serverOptions: PATIENT }, () => resolve(starting));
    starting.on('error', (failure) => reject(refusePort(failure, 'PORT', settings.port)));
  });
  settings.port = (server.address() as AddressInfo).port;
  sayReady(platform);
  if (settings.httpsPort !== undefined) {
    const wanted = settings.httpsPort;
    const serverOptions = { ...PATIENT, ...(await certificate(settings.dataFolder)), allowHTTP1: true };
    const options = { fetch, port: wanted, hostname: settings.host, createServer: createSecureServer, serverOptions };
    await new Promise<void>((resolve, reject) => {
      const secure = serve(options, ({ port }) => {
        console.log(`         and at ${ownAddress({ ...settings, port }, 'https')}`);
        resolve();
      });
      secure.on('error', (failure) => reject(refusePort(failure, 'HTTPS_PORT', wanted)));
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
