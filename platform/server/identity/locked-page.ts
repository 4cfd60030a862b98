import type { MiddlewareHandler } from 'hono';
import { isVisit } from '../base/people/access.ts';
import type { AskedWith, Platform } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { isDeviceLocked } from './devices.ts';

/** A locked device forgets what it keeps before it shows anything, and before anybody can sign in there. */
export const clearedFirst =
  (platform: Platform): MiddlewareHandler<AskedWith> =>
  async (asked, next) =>
    isVisit(asked) && isDeviceLocked(asked, platform) ? page(asked, platform, 'locked') : next();
