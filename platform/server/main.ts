import { readSettings } from './base/settings.ts';
import { sayRefusal } from './base/start-refusal.ts';
import { startPlatform } from './start.ts';

await sayRefusal(() => startPlatform(readSettings(process.env)));
