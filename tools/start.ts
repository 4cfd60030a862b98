import { readSettings } from '../platform/server/base/settings.ts';
import { startPlatform } from '../platform/server/start.ts';
import { buildWhenChanged } from './build.ts';

const settings = readSettings(process.env);
await buildWhenChanged(settings.webFolder);
await startPlatform(settings);
