// Secrets that the server must be able to read again, such as the key of an authenticator app. They stand in the database locked with
// a key of their own, which lies beside it in the data folder and is made at the first need.
import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '../platform.ts';

const keys = new Map<string, Buffer>();

function keyOf({ settings }: Platform): Buffer {
  const file = join(settings.dataFolder, 'secrets.key');
  let key = keys.get(file);
  if (!key) {
    try {
      writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' });
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code !== 'EEXIST') throw failure;
    }
    key = readFileSync(file);
    keys.set(file, key);
  }
  return key;
}

export function lock(platform: Platform, secret: string): string {
  const start = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', keyOf(platform), start);
  const locked = Buffer.concat([cipher.update(secret, 'utf8'), cipher.final()]);
  return [start, cipher.getAuthTag(), locked].map((part) => part.toString('base64')).join('.');
}

export function unlock(platform: Platform, kept: string): string {
  const [start, tag, locked] = kept.split('.').map((part) => Buffer.from(part, 'base64'));
  const cipher = createDecipheriv('aes-256-gcm', keyOf(platform), start!, { authTagLength: 16 });
  cipher.setAuthTag(tag!);
  return cipher.update(locked!, undefined, 'utf8') + cipher.final('utf8');
}

/** The mark of a secret that is too short for a plain hash to hide it. */
export const markOf = (platform: Platform, secret: string): string =>
  createHmac('sha256', keyOf(platform)).update(secret).digest('base64url');
