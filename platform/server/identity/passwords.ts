import { randomBytes, type ScryptOptions, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);
const LENGTH = 32;
/** Files are read and answers packed in the same four threads: half of them stay free, however many people sign in. */
const AT_ONCE = 2;
let checking = 0;
const waiting: (() => void)[] = [];

async function deriveInTurn(password: string, salt: Buffer): Promise<Buffer> {
  if (checking >= AT_ONCE) await new Promise<void>((go) => waiting.push(go));
  else checking += 1;
  try {
    return await derive(password, salt, LENGTH, {});
  } finally {
    const next = waiting.shift();
    if (next) next();
    else checking -= 1;
  }
}

export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString('base64')}:${scryptSync(password.normalize('NFKC'), salt, LENGTH).toString('base64')}`;
}

/** Stands in for the password of an address that nobody has, so that an answer takes as long with it as with any other. */
const NOBODYS = hashPassword(randomBytes(16).toString('hex'));

/** For a start, at which nobody waits for anything else. */
export function isPasswordNow(password: string, hash: string): boolean {
  const [salt = '', kept] = hash.split(':');
  return scryptSync(password.normalize('NFKC'), Buffer.from(salt, 'base64'), LENGTH).toString('base64') === kept;
}

export async function isPassword(password: string, hash = NOBODYS): Promise<boolean> {
  const [salt, kept] = hash.split(':').map((part) => Buffer.from(part, 'base64'));
  const found = await deriveInTurn(password.normalize('NFKC'), salt ?? Buffer.alloc(0));
  return kept?.length === LENGTH && timingSafeEqual(found, kept);
}
