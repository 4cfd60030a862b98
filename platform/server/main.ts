import { readSettings } from './settings.ts';
import { startPlatform } from './start.ts';

await startPlatform(readSettings(process.env));
