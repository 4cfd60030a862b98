import { readSettings } from './base/settings.ts';
import { startPlatform } from './start.ts';

await startPlatform(readSettings(process.env));
