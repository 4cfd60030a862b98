// Changes to the mailboxes of the house: each names the state that it knew.
import type { AdminConfig, ProvisionedProfile } from '#contacts/rules/provisioning.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, run } from '../base/data/database.ts';
import { openMatters, saySteppedDown } from '../base/people/farewells.ts';
import { requireFreeName } from '../base/people/house-names.ts';
import { isAdministrator, type Person, personById, renamePerson } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { mailDomains } from '../contacts/domains.ts';
import { removeCounsel } from '../exchange/administration.ts';
import { addMember, hasActivated, newPassword, savePassword } from '../identity/member-passwords.ts';
import { formerAddress } from '../mail/former-addresses.ts';
import {
  addMailbox,
  changeMailbox,
  closedTo,
  isBlocked,
  leaveMailbox,
  mailboxById,
  mailboxesGivenTo,
  memberBehind,
  organisationOfMailbox,
  ownMailboxes,
  readers,
  removeMailbox,
  setReaders,
} from '../mail/mailboxes.ts';
import { keepSignature, signatureOf, soundSignature } from '../mail/own-looks.ts';
import { endBondDuties, endOrganisationDuties } from '../shell/rights.ts';
import { adminConfig, type Kept, ownerOf } from './config.ts';
import { leaveHouse } from './leaving.ts';
import { addressProblem } from './new-address.ts';
import { requireColleague, requireOpenMailbox, requireReach, requireWayIn, requireWayInFor, withinOrganisation } from './organisations.ts';

/** Takes a write that knew the profiles as they are now. */
function nextRevision({ database }: Platform, revision: number): void {
  if (run(database, 'update provisioning_revision set revision = revision + 1 where revision = ?', revision) === 0)
    refuse(409, 'Somebody else changed the mailboxes in the meantime. Save again to go on.');
}

type Written = Omit<ProvisionedProfile, 'mailbox' | 'blockedAt' | 'blockedBy' | 'signature'>;
interface Write {
  id: string;
  profile: Written & { signature?: Record<string, unknown> };
  revision: number;
  password: string;
}

export function writeProfile(platform: Platform, by: Person, { id, profile: given, revision, password }: Write): void {
  const { database } = platform;
  const config = adminConfig(platform);
  requireReach(platform, by, config, id);
  const before = config.profiles[id];
  const { signature: signed, ...written } = given;
  // The usual web addresses are those of the examples.
  const signature = signed && !platform.settings.exampleData ? { ...signed, websiteLines: signed.websiteLines ?? [] } : signed;
  const profile: Written = withinOrganisation(platform, by, before, written);
  const { displayName, senderAddress, enabled, authorizedUsers, ...kept } = profile;
  // The answer to the first request may have been lost on its way.
  const isSame =
    before &&
    config.revisions.profiles === revision + 1 &&
    Object.entries(profile).every(([key, value]) => JSON.stringify(before[key as keyof ProvisionedProfile]) === JSON.stringify(value));
  const mailbox = mailboxById(database, id);
  const isSigned =
    !signature || (mailbox && JSON.stringify(soundSignature(mailbox, signature)) === JSON.stringify(signatureOf(database, id)));
  if (isSame && isSigned) return;
  if (before && (password || kept.recoveryEmail !== before.recoveryEmail)) requireWayIn(platform, by, config, id);
  if (before && !enabled && before.enabled && config.protectedAliases.includes(before.mailbox.toLowerCase()))
    refuse(403, "This mailbox is protected and can't be blocked.");
  if (!enabled && !kept.blockedReason) refuse(400, 'Enter a reason for blocking this mailbox.');
  // The way in goes there, also before anybody can open the mailbox.
  const isNewRecovery = kept.recoveryEmail !== (before?.recoveryEmail ?? '');
  if (isNewRecovery && kept.recoveryEmail.toLowerCase() === senderAddress.toLowerCase())
    refuse(400, 'This is the mailbox itself. Enter a private email that they can open without it.', { field: 'profile.recoveryEmail' });
  if (!by.isAdmin && displayName !== before?.displayName) requireFreeName(displayName, 'displayName');
  inOneStep(database, () => {
    nextRevision(platform, revision);
    const owner = before ? ownerOf(platform, config, id) : addOwner(platform, by, config, { id, password, ...profile });
    if (before && password && owner) savePassword(platform, owner, newPassword({ password, passwordRepeat: password }), 'starting');
    changeMailbox(database, id, { name: displayName, isOff: !enabled });
    if (before && owner && before.displayName !== displayName) followName(database, owner, before, { id, name: displayName, signature });
    const isNewBlock = !enabled && (before?.enabled ?? true);
    // The rights to un-block it go with it.
    if (isNewBlock && owner === by.id && isBlocked(database, owner))
      refuse(403, 'You could not un-block your own mailbox. Another administrator can block it.', { field: 'enabled' });
    if (isNewBlock && owner && isAdministrator(database, owner) && isBlocked(database, owner)) saySteppedDown(database, owner);
    const block = enabled
      ? { blockedReason: '', blockedAt: '', blockedBy: '' }
      : isNewBlock
        ? { blockedAt: new Date().toISOString(), blockedBy: by.name }
        : { blockedAt: before!.blockedAt, blockedBy: before!.blockedBy };
    const record: Kept = { ...kept, ...block, blockedReason: enabled ? '' : kept.blockedReason };
    run(database, 'insert or replace into provisioned_profiles values (?, ?)', id, JSON.stringify(record));
    const own = [before?.mailbox ?? senderAddress, before?.senderAddress ?? senderAddress].map((address) => address.toLowerCase());
    const others = authorizedUsers.filter((address) => !own.includes(address.toLowerCase())).map((address) => memberOf(platform, address));
    const people = new Set([...(owner ? [owner] : []), ...others]);
    const known = new Set([owner, ...readers(database).flatMap(({ mailbox: read, person }) => (read === id ? person : []))]);
    for (const person of people) {
      if (known.has(person)) continue;
      if (closedTo(platform, person))
        refuse(409, `${personById(database, person)!.name} has left. Give them a mailbox first.`, { field: 'authorizedUsers' });
      requireColleague(platform, by, config, person);
      requireOpenMailbox(platform, by, id);
    }
    setReaders(database, id, people);
    if (signature) keepSignature(database, mailboxById(database, id)!, signature);
    const left = before && before.organizationId !== kept.organizationId && before.organizationId;
    if (owner && left && !hasMailboxIn(platform, owner, left)) leaveOrganisation(platform, owner, left);
  });
}

/** The mailbox of a person has their name; that of a team has its own. */
function followName(
  database: Database,
  owner: string,
  { displayName, mailbox }: ProvisionedProfile,
  now: { id: string; name: string; signature: unknown },
): void {
  const person = personById(database, owner);
  if (person?.name === displayName || person?.email.toLowerCase() === mailbox.toLowerCase()) renamePerson(database, owner, now.name);
  const signed = signatureOf(database, now.id);
  if (!now.signature && signed?.name === displayName)
    keepSignature(database, mailboxById(database, now.id)!, { ...signed, name: now.name });
}

/** Whoever a mailbox is made for signs in with its address. Who does so already gets it back, and keeps the password that they chose. */
function addOwner(
  platform: Platform,
  by: Person,
  config: AdminConfig,
  { id, displayName, senderAddress, organizationId, authorizedUsers, password }: Pick<Write, 'id' | 'password'> & Written,
): string {
  const { database } = platform;
  const address = senderAddress.toLowerCase();
  const domain = address.split('@')[1] ?? '';
  if (!mailDomains(platform).lights[domain]?.ready) refuse(400, `${domain} is not active yet`);
  const mayGive = (organisation: string): boolean => organisation === organizationId || by.isAdmin;
  const problem = addressProblem(platform, address, { mayGive, by });
  const known = memberBehind(database, address)?.id;
  const hasLeft = !!known && !!closedTo(platform, known);
  // Who has left still signs in for what is their own, such as money at the bank: with their address somebody else would get that.
  const hasOwn = hasLeft && (hasActivated(platform, known) || openMatters(database, known).length > 0);
  const left = hasOwn && personById(database, known);
  if (left && searchable(left.name) !== searchable(displayName) && (by.isAdmin || !problem))
    refuse(
      409,
      `${left.name} still signs in with ${address} for what is their own. Choose another address, or give it back under their name.`,
      { field: 'alias' },
    );
  if (problem) refuse(409, problem, { field: 'alias' });
  const organisation = formerAddress(database, address)?.organisation;
  if (organisation && organisation !== organizationId) {
    const name = config.organizations[organisation]?.name ?? 'another organisation';
    refuse(409, `${address} belongs to ${name}. Choose that organisation, or another address.`, { field: 'alias' });
  }
  if (!/^[a-z0-9-]{4,40}$/.test(id) || personById(database, id)) refuse(400, 'This mailbox needs a new id.');
  const starting = newPassword({ password, passwordRepeat: password });
  if (!known) addMember(database, { id, name: displayName, email: address, password: starting });
  else if (!hasActivated(platform, known)) {
    requireWayInFor(platform, by, config, known);
    savePassword(platform, known, starting, 'starting');
    // Whoever it was made for before never came in.
    if (hasLeft) renamePerson(database, known, displayName);
  }
  const owner = known ?? id;
  const isTeam = authorizedUsers.some((user) => user.toLowerCase() !== address);
  const isMade = by.isAdmin || !known || !hasActivated(platform, known);
  addMailbox(platform, { id, address, name: displayName, owner, isTeam: isTeam && isMade });
  return owner;
}

function memberOf({ database }: Platform, address: string): string {
  return (
    memberBehind(database, address)?.id ??
    refuse(400, `${address} is no member's address, so they cannot use this mailbox.`, { field: 'authorizedUsers' })
  );
}

export function deleteProfile(platform: Platform, by: Person, id: string, revision: number): void {
  const config = adminConfig(platform);
  const { profiles, protectedAliases } = config;
  const profile = profiles[id];
  if (!profile) return;
  requireReach(platform, by, config, id);
  if (protectedAliases.includes(profile.mailbox.toLowerCase())) refuse(403, "This mailbox is protected and can't be deleted.");
  const owner = ownerOf(platform, config, id);
  inOneStep(platform.database, () => {
    nextRevision(platform, revision);
    removeMailbox(platform.database, id);
    if (owner) leaveHouse(platform, owner);
    if (!owner || hasMailboxIn(platform, owner, profile.organizationId)) return;
    leaveOrganisation(platform, owner, profile.organizationId);
    endBondDuties(platform, owner);
    removeCounsel(platform.database, owner);
  });
}

const hasMailboxIn = ({ database }: Platform, person: string, organisation: string): boolean =>
  ownMailboxes(database, person).some(({ id }) => organisationOfMailbox(database, id) === organisation);

/** Its team mailboxes and the duties in it go. They still sign in, and what is their own stays. */
function leaveOrganisation(platform: Platform, person: string, organisation: string): void {
  const { database } = platform;
  for (const { id } of mailboxesGivenTo(database, person))
    if (organisationOfMailbox(database, id) === organisation) leaveMailbox(database, id, person);
  endOrganisationDuties(platform, person, organisation);
}
