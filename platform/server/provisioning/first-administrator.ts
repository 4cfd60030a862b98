// Somebody has to let the others in. Without example data the first start makes an administrator, who comes in by a link; and a setting
// lets in another, or the same one again, when nobody else can.
import { randomUUID } from 'node:crypto';
import { type Database, row, run } from '../base/data/database.ts';
import { appointAdministrator, isAdministrator, type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { StartRefusal } from '../base/start-refusal.ts';
import { mailDomains } from '../contacts/domains.ts';
import { signOutEverywhere } from '../identity/devices.ts';
import { addMember, hasActivated, logins, savePassword, storedPassword, turnOffSecondStep } from '../identity/member-passwords.ts';
import { typeable } from '../identity/typeable.ts';
import { addMailbox, changeMailbox, isBlocked, mailboxAt, mailboxesBehind, memberBehind, ownMailbox } from '../mail/mailboxes.ts';
import { invite } from './invitations.ts';

/** What the setting said at the last start, and the password that its administrator had then; empty once they have their own. */
export const administratorTables = ['create table provisioning_administrator (address text not null, password text not null);'];

interface WayIn {
  address: string;
  /** Where they choose a password, once. Each start ends the link before. */
  path: string;
}

/** Nothing when somebody who administers the house can come in by themselves. */
export function wayIn(platform: Platform): WayIn | undefined {
  const { database, settings } = platform;
  const wanted = wantedAdministrator(platform);
  note(platform, settings.administrator, wanted ? storedPassword(platform, wanted).password : '');
  const id = wanted ?? firstAdministrator(platform);
  if (!id) return undefined;
  const mailbox = ownMailbox(database, id)?.id ?? makeMailbox(platform, id);
  return { address: personById(database, id)!.email, path: `/register#activate=${invite(platform, mailbox, id)}` };
}

function note({ database }: Platform, address: string, password: string): void {
  run(database, 'delete from provisioning_administrator');
  run(database, 'insert into provisioning_administrator values (?, ?)', address, password);
}

/** Whom the setting lets in: until they have chosen a password, and once more after a start without it. */
function wantedAdministrator(platform: Platform): string | undefined {
  const { database, settings } = platform;
  const { administrator: wanted } = settings;
  if (!wanted) return undefined;
  const before = row<{ address: string; password: string }>(database, 'select * from provisioning_administrator');
  const known = memberBehind(database, wanted);
  const { password = '', state = '' } = known ? storedPassword(platform, known.id) : {};
  if (before?.address === wanted) {
    const isAwaited =
      known && before.password && before.password === password && isAdministrator(database, known.id) && !isBlocked(database, known.id);
    return isAwaited ? known.id : undefined;
  }
  // Where no start has noted it yet, it is the setting by which the house began.
  if (!before && known && isAdministrator(database, known.id) && state === 'own') return undefined;
  return letIn(platform, wanted);
}

/** Whoever administers the house and has not come in yet; somebody new where nobody can. */
function firstAdministrator(platform: Platform): string | undefined {
  const { database } = platform;
  const able = logins(database).filter((login) => login.is_admin && login.password_state !== 'blocked' && !isBlocked(database, login.id));
  if (able.length === 0) return letIn(platform, `admin@${platform.settings.memberDomain}`);
  return able.some(({ id }) => hasActivated(platform, id)) ? undefined : able[0]!.id;
}

function letIn(platform: Platform, address: string): string {
  const known = memberBehind(platform.database, address);
  if (!known) return makeAdministrator(platform, address);
  appointAdministrator(platform.database, known.id);
  unblock(platform.database, known);
  // Nobody ever sees this password.
  savePassword(platform, known.id, typeable(6, 5), 'starting');
  turnOffSecondStep(platform, known.id);
  signOutEverywhere(platform, known.id);
  return known.id;
}

function unblock(database: Database, person: Person): void {
  for (const { id, display_name: name } of mailboxesBehind(database, person)) {
    changeMailbox(database, id, { name, isOff: false });
    const forget =
      "update provisioned_profiles set record = json_remove(record, '$.blockedReason', '$.blockedAt', '$.blockedBy') where mailbox = ?";
    run(database, forget, id);
  }
}

function makeAdministrator(platform: Platform, address: string): string {
  const { database } = platform;
  requireOwnDomain(platform, address);
  const id = randomUUID();
  addMember(database, { id, name: 'Administrator', email: address, password: typeable(6, 5), isAdmin: true });
  makeMailbox(platform, id);
  return id;
}

function makeMailbox(platform: Platform, person: string): string {
  const { database } = platform;
  const { email, name } = personById(database, person)!;
  requireOwnDomain(platform, email);
  const taken = mailboxAt(database, email);
  if (taken) throw new StartRefusal(`${email} is the address of others’ mailbox. Name another one in ADMINISTRATOR.`);
  const id = randomUUID();
  addMailbox(platform, { id, address: email, name, owner: person });
  return id;
}

function requireOwnDomain(platform: Platform, address: string): void {
  const { lights } = mailDomains(platform);
  const ready = Object.keys(lights).filter((domain) => lights[domain]?.ready);
  if (!ready.includes(address.split('@')[1] ?? ''))
    throw new StartRefusal(
      `ADMINISTRATOR is an address of ${ready.join(' or ')}, not "${address}". Name a domain of your own in MEMBER_DOMAIN.`,
    );
}
