// Fills the data folder with fresh example data. The example data that was kept there before is gone; a real house stays as it is.
// `npm run seed -- --large` adds what a busy member has after years: thousands of mails, contacts and messages.
import { parseArgs } from 'node:util';
import { emptyExamples } from '../platform/server/base/data/data-folder.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import type { Site } from '../platform/server/base/site/site.ts';
import { EXAMPLE_PEOPLE } from '../platform/server/identity/identity.ts';
import { openPlatform } from '../platform/server/start.ts';
import { subsystems } from '../platform/server/subsystems.ts';

const { values } = parseArgs({ options: { large: { type: 'boolean', default: false } } });
const settings = { ...readSettings(process.env), wantsExamples: true };
emptyExamples(
  settings.dataFolder,
  EXAMPLE_PEOPLE.map(({ id }) => id),
);
const platform = openPlatform(settings, {} as Site);
if (values.large) for (const subsystem of subsystems) subsystem.seedMuch?.(platform);
platform.database.close();
console.log(`${settings.dataFolder} holds fresh example data.`);
