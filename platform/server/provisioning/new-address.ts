// What the address of a new mailbox can be.
import type { Platform } from '../base/platform.ts';
import { formerAddress } from '../mail/former-addresses.ts';
import { isClosedAddress, isName, NAME_RULE } from '../mail/house-addresses.ts';
import { isAddressTaken } from '../mail/linked-addresses.ts';
import { memberBehind } from '../mail/mailboxes.ts';

interface Taker {
  /** Who is to have it. Whoever signs in with it may. */
  person?: string;
  /** Whether an address that was an organisation's before can be given by whoever asks; the person who signs in with it gets it back. */
  mayGive?: (organisation: string) => boolean;
  /** The administrator who asks. */
  by?: { isAdmin: boolean };
}

/** Why an address can't be given; empty when it can. */
export function addressProblem({ database }: Platform, address: string, { person = '', mayGive, by }: Taker): string {
  // Somebody may type an address where its name is asked for.
  const name = address.slice(0, address.lastIndexOf('@'));
  if (name.length < 3 || name.length > 40) return 'The name has 3 to 40 characters.';
  if (!isName(name)) return NAME_RULE;
  if (isClosedAddress(address, by)) return `${address} is an address of the house. Choose another name.`;
  const taken = `${address} is taken`;
  if (isAddressTaken(database, address)) return taken;
  const owner = memberBehind(database, address)?.id;
  const former = formerAddress(database, address);
  // An organisation's comes back through an administrator, also to whoever had it.
  if (owner && owner === person && !former?.organisation) return '';
  const isFree = former ? mayGive?.(former.organisation) : !owner;
  return isFree ? '' : taken;
}
