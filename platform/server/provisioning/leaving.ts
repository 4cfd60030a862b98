// Whoever loses their last mailbox in a house of real members has left it.
import { saySteppedDown } from '../base/people/farewells.ts';
import { dismissAdministrator, isAdministrator } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { ableAdministrators, logins } from '../identity/member-passwords.ts';
import { closedTo, leaveMailbox, mailboxesGivenTo } from '../mail/mailboxes.ts';

/** They read nobody's mailbox along, whatever organisation it belongs to, and administer nothing. */
export function leaveHouse(platform: Platform, person: string): void {
  if (!closedTo(platform, person)) return;
  for (const { id } of mailboxesGivenTo(platform.database, person)) leaveMailbox(platform.database, id, person);
  if (!isAdministrator(platform.database, person)) return;
  dismissAdministrator(platform.database, person);
  saySteppedDown(platform.database, person);
}

/** Whoever left under an earlier release may read on. The only one who can administer the house goes on with that. */
export function closeToFormerMembers(platform: Platform): void {
  const isLedByOthers = ableAdministrators(platform).length > 0;
  for (const { id, is_admin } of logins(platform.database)) if (!is_admin || isLedByOthers) leaveHouse(platform, id);
}
