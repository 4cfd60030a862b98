// Fills the data folder with fresh example data. Everything kept there before is gone.
// `npm run seed -- --large` adds what a busy member has after years: thousands of mails, contacts and messages.
import { rmSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { isInUse } from '../platform/server/base/database.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import type { Site } from '../platform/server/base/site.ts';
import { openPlatform } from '../platform/server/start.ts';
import { subsystems } from '../platform/server/subsystems.ts';

const { values } = parseArgs({ options: { large: { type: 'boolean', default: false } } });
const settings = { ...readSettings(process.env), exampleData: true };
if (isInUse(settings.dataFolder)) {
  console.error(`A running system uses ${settings.dataFolder}. End it first, then run this again.`);
  process.exit(1);
}
rmSync(settings.dataFolder, { recursive: true, force: true });
const platform = openPlatform(settings, {} as Site);
if (values.large) for (const subsystem of subsystems) subsystem.seedMuch?.(platform);
platform.database.close();
console.log(`${settings.dataFolder} holds fresh example data.`);
