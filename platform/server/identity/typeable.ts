import { randomInt } from 'node:crypto';

/** Letters and figures that nobody takes for each other. */
const SIGNS = 'abcdefghjkmnpqrstuvwxyz23456789';

/** A random code or password for people to read and type: groups of signs with a hyphen between them. */
export function typeable(groups: number, length: number): string {
  const group = (): string => Array.from({ length }, () => SIGNS[randomInt(SIGNS.length)]).join('');
  return Array.from({ length: groups }, group).join('-');
}
