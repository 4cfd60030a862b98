// An organisation's administrator looks after the mailboxes of that organisation, and nobody comes to a further right by it: neither they
// themselves nor whoever they let in.
import type { AdminConfig, ProvisionedProfile } from '#contacts/rules/provisioning.ts';
import { alsoForMembers } from '../base/people/access.ts';
import { isAdministrator, type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { isNamedCounsel } from '../exchange/listings.ts';
import { hasActivated } from '../identity/member-passwords.ts';
import { mailboxById, mailboxesGivenTo } from '../mail/mailboxes.ts';
import { signatureOf } from '../mail/own-looks.ts';
import { hasDuty, organisationOf } from '../shell/rights.ts';
import { adminConfig, ownerOf } from './config.ts';

/** These routes ask which mailboxes the person reaches. */
export const forOrganisations = alsoForMembers((platform, member) => !!organisationOf(platform, member.id));

/** Whether somebody administers a mailbox. Those of the platform's administrators are theirs alone, whatever organisation they are in. */
export function isReached(platform: Platform, by: Person, config: AdminConfig, id: string): boolean {
  if (by.isAdmin) return id in config.profiles;
  const organisation = config.profiles[id]?.organizationId;
  if (!organisation || organisation !== organisationOf(platform, by.id)) return false;
  const owner = ownerOf(platform, config, id);
  return !owner || !isAdministrator(platform.database, owner);
}

export function requireReach(platform: Platform, by: Person, config: AdminConfig, id: string): void {
  if (id in config.profiles && !isReached(platform, by, config, id)) refuse(403, 'This mailbox is managed in the administration.');
}

/** What somebody administers. A signature can hold a large picture, so that of one mailbox alone comes along. */
export function configFor(platform: Platform, by: Person, shown = ''): AdminConfig {
  const config = adminConfig(platform);
  const profile = config.profiles[shown];
  if (profile) profile.signature = signatureOf(platform.database, shown);
  if (by.isAdmin) return config;
  const organisation = organisationOf(platform, by.id);
  const ids = new Set(Object.keys(config.profiles).filter((id) => isReached(platform, by, config, id)));
  const reached = <Value>(all: Record<string, Value>): Record<string, Value> =>
    Object.fromEntries(Object.entries(all).filter(([id]) => ids.has(id)));
  return {
    ...config,
    profiles: reached(config.profiles),
    portalAccounts: reached(config.portalAccounts),
    organizations: Object.fromEntries(Object.entries(config.organizations).filter(([id]) => id === organisation)),
    teams: {},
    protectedAliases: [],
  };
}

/** A profile as an organisation's administrator may write it: what only the platform's administrators decide stays as it is. */
export function withinOrganisation<Written extends Partial<ProvisionedProfile>>(
  platform: Platform,
  by: Person,
  before: ProvisionedProfile | undefined,
  profile: Written,
): Written {
  if (by.isAdmin) return profile;
  const { teamIds = [], productAdmin = false, cloudGB = 2, division = '' } = before ?? {};
  const organizationId = organisationOf(platform, by.id);
  // The products that somebody administers are those of their division.
  return { ...profile, organizationId, teamIds, productAdmin, cloudGB, ...(productAdmin && { division }) };
}

/** Only people of the organisation are let into its mailboxes. */
export function requireColleague(platform: Platform, by: Person, config: AdminConfig, person: string): void {
  const isColleague = Object.keys(config.profiles).some(
    (id) => isReached(platform, by, config, id) && ownerOf(platform, config, id) === person,
  );
  if (!by.isAdmin && !isColleague)
    refuse(403, `${personById(platform.database, person)!.name} has no mailbox in your organisation.`, { field: 'authorizedUsers' });
}

/** What somebody has signed in to is their own, and nobody of their organisation lets others read it. */
export function requireOpenMailbox({ database }: Platform, by: Person, id: string): void {
  const { owner, is_team } = mailboxById(database, id)!;
  if (!by.isAdmin && owner && !is_team && hasActivated({ database }, owner))
    refuse(403, `This mailbox is ${personById(database, owner)!.name}’s own. Only the platform’s administrators let others read it.`, {
      field: 'authorizedUsers',
    });
}

/**
 * Whoever makes a way in for somebody can take it themselves, so it must lead to nothing that they do not administer: whoever has
 * signed in once may have a bank account here, and words of their own.
 */
export const requireWayIn = (platform: Platform, by: Person, config: AdminConfig, id: string): void =>
  requireWayInFor(platform, by, config, ownerOf(platform, config, id) ?? '');

export function requireWayInFor(platform: Platform, by: Person, config: AdminConfig, owner: string): void {
  const person = personById(platform.database, owner);
  if (by.isAdmin || !person) return;
  if (hasActivated(platform, person.id))
    refuse(403, `${person.name} signs in here already, so only the platform's administrators change how they sign in.`);
  const hasDuties = hasDuty(platform, person.id) || isNamedCounsel(platform.database, person.id);
  const isElsewhere = mailboxesGivenTo(platform.database, person.id).some((mailbox) => !isReached(platform, by, config, mailbox.id));
  if (hasDuties || isElsewhere)
    refuse(403, `${person.name} also works outside your organisation, so only the platform's administrators change how they sign in.`);
}
