// What the address of a new mailbox can be.
import type { Platform } from '../base/platform.ts';
import { personAt } from '../base/sessions.ts';
import { isAddressTaken, isHouseName } from '../mail/linked-addresses.ts';

/** Between the first and the last sign, points and hyphens stand alone. */
const NAME = /^[a-z0-9]+(?:[._-][a-z0-9]+)*$/;

/** Why nobody can have this address as theirs; empty when somebody can. Who signs in with it already may. */
export function addressProblem({ database }: Platform, address: string, person = ''): string {
  const name = address.split('@')[0]!;
  if (name.length < 3 || name.length > 40) return 'The name has 3 to 40 characters.';
  if (!NAME.test(name)) return 'Use letters from a to z, figures, and single points or hyphens between them.';
  if (isHouseName(name)) return `${address} is an address of the house. Choose another name.`;
  const signsIn = personAt(database, address);
  return (signsIn && signsIn.id !== person) || isAddressTaken(database, address) ? `${address} is taken` : '';
}
