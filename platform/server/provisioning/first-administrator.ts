// Without example data somebody has to let the others in: the first start makes an administrator, who comes in by a link.
import { randomUUID } from 'node:crypto';
import type { Platform } from '../base/platform.ts';
import { everybody, personById } from '../base/sessions.ts';
import { mailDomains } from '../contacts/domains.ts';
import { addMember, hasActivated } from '../identity/member-passwords.ts';
import { typeable } from '../identity/typeable.ts';
import { addMailbox, ownMailbox } from '../mail/mailboxes.ts';
import { invite } from './invitations.ts';

/** Where the administrator chooses a password, once; each call ends the link before. Empty when they have one. */
export function firstWayIn(platform: Platform): string {
  const { database, settings } = platform;
  const known = everybody(database).find(({ isAdmin }) => isAdmin)?.id;
  const id = known ?? makeAdministrator(platform, settings.administrator);
  const mailbox = ownMailbox(database, id);
  return hasActivated(platform, id) || !mailbox ? '' : `/register#activate=${invite(platform, mailbox.id, id)}`;
}

function makeAdministrator(platform: Platform, address: string): string {
  const { database, settings } = platform;
  const { lights } = mailDomains(settings);
  if (!lights[address.split('@')[1] ?? '']?.ready)
    throw new Error(
      `ADMINISTRATOR is an address of ${Object.keys(lights)
        .filter((domain) => lights[domain]?.ready)
        .join(' or ')}.`,
    );
  const id = randomUUID();
  // Nobody ever sees this password.
  addMember(database, { id, name: 'Administrator', email: address, password: typeable(6, 5), isAdmin: true });
  addMailbox(platform, { id, address, name: personById(database, id)!.name, owner: id });
  return id;
}
