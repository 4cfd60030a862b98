import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString('base64')}:${scryptSync(password.normalize('NFKC'), salt, 32).toString('base64')}`;
}

export function isPassword(password: string, hash: string): boolean {
  const [salt, kept] = hash.split(':').map((part) => Buffer.from(part, 'base64'));
  return !!salt && !!kept && timingSafeEqual(scryptSync(password.normalize('NFKC'), salt, 32), kept);
}
