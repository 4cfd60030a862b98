// The mailboxes of the house as administrators keep them.
import type { AdminConfig, PortalAccount, ProvisionedProfile } from '#contacts/rules/provisioning.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { personAt } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { mailDomains } from '../contacts/domains.ts';
import { ableAdministrators, type Login, logins } from '../identity/member-passwords.ts';
import { allMailboxes, mailboxesBehind, readers } from '../mail/mailboxes.ts';
import { organisationNames } from './house-organisations.ts';

export const profileTables = [
  `create table provisioned_profiles (mailbox text primary key references mailboxes on delete cascade, owner text references people on delete set null, record text not null);
   create table provisioning_revision (revision integer not null);
   insert into provisioning_revision values (1);`,
  // Of an older mailbox it is whoever signs in with its address, or was kept as its owner; of one that was never administered, its only reader.
  `update mailboxes set owner = coalesce(
     (select id from people where email = mailboxes.address),
     (select owner from provisioned_profiles where mailbox = mailboxes.id),
     (select min(person) from mailbox_people
      where mailbox = mailboxes.id and mailbox not in (select mailbox from provisioned_profiles) having count(*) = 1))
   where gone_at = '';
   update mailboxes set is_team = 1 where gone_at = '' and (select count(*) from mailbox_people where mailbox = mailboxes.id) > 1
     and not exists (select 1 from people where email = mailboxes.address and has_chosen = 1);
   alter table provisioned_profiles drop column owner;`,
  // Everybody had ten gigabytes, whatever stood in the form; two was only what it began with.
  `update provisioned_profiles set record = json_set(record, '$.cloudGB', 10) where ifnull(record ->> '$.cloudGB', 2) = 2;
   insert into provisioned_profiles select id, '{"cloudGB":10}' from mailboxes
     where gone_at = '' and id not in (select mailbox from provisioned_profiles);`,
  // Who registers a mailbox goes on signing in with an address from elsewhere. Whoever reads along in it makes no team of it.
  `update mailboxes set is_team = 0 where is_team and owner in (select id from people where has_chosen = 1)
     and not exists (select 1 from people where email = mailboxes.address);`,
];

/** What is kept beside the mailbox itself and the people who use it. */
export type Kept = Omit<ProvisionedProfile, 'displayName' | 'senderAddress' | 'mailbox' | 'enabled' | 'authorizedUsers' | 'signature'>;
const NEW: Kept = {
  ...{ recoveryEmail: '', phone: '', cloudGB: 2, blockedReason: '', blockedAt: '', blockedBy: '' },
  ...{ organizationId: '', teamIds: [], division: '', productAdmin: false },
};

/** Examples: nobody founds teams from here. */
const TEAMS: Record<string, string> = { support: 'Support', sales: 'Sales', leasing: 'Leasing' };
/** A house of real members was once offered these, and may have mailboxes in them. */
const teamsIn = (profiles: Record<string, ProvisionedProfile>): Record<string, string> =>
  Object.fromEntries(Object.values(profiles).flatMap(({ teamIds }) => teamIds.map((id) => [id, TEAMS[id] ?? id])));
const MEMBERS: Record<string, string> = { seller: 'atelier', third: 'atelier', member: 'partner', second: 'partner' };
export function seedProfiles({ database }: Platform): void {
  for (const { id } of allMailboxes(database)) {
    const record = { ...NEW, organizationId: MEMBERS[id] ?? '', cloudGB: 10 };
    run(database, 'insert into provisioned_profiles values (?, ?)', id, JSON.stringify(record));
  }
}

export const organisationOfProfile = (database: Database, mailbox: string): string =>
  row<{ id: string }>(database, "select record ->> 'organizationId' as id from provisioned_profiles where mailbox = ?", mailbox)?.id ?? '';

/** How much a mailbox may keep in its folders. */
export const gigabytesOf = (database: Database, mailbox: string): number =>
  row<{ size: number | null }>(database, "select record ->> 'cloudGB' as size from provisioned_profiles where mailbox = ?", mailbox)
    ?.size ?? NEW.cloudGB;

const named = (names: Record<string, string>) => Object.fromEntries(Object.entries(names).map(([id, name]) => [id, { name }]));

/** What is kept here of a mailbox. */
interface ProfileRow {
  record: string | null;
  invited_password: string | null;
  ends_at: number | null;
}

export function adminConfig(platform: Platform): AdminConfig {
  const { database, settings } = platform;
  const users = new Map(logins(database).map((login) => [login.id, login]));
  const usersOf = new Map<string, Login[]>();
  for (const { mailbox, person } of readers(database)) usersOf.set(mailbox, [...(usersOf.get(mailbox) ?? []), users.get(person)!]);
  const profiles: Record<string, ProvisionedProfile> = {};
  const portalAccounts: Record<string, PortalAccount> = {};
  const protectedAliases: string[] = [];
  const administrators = ableAdministrators(platform);
  const kept = new Map(
    rows<ProfileRow & { id: string }>(
      database,
      `select mailbox as id, record, password as invited_password, ends_at
       from provisioned_profiles full join mailbox_invitations using (mailbox)`,
    ).map((row) => [row.id, row]),
  );
  for (const { id, address, display_name, sender_address, is_off, owner } of allMailboxes(database)) {
    const { record, invited_password, ends_at }: Partial<ProfileRow> = kept.get(id) ?? {};
    const all = usersOf.get(id) ?? [];
    const first = users.get(owner ?? '');
    profiles[id] = {
      ...NEW,
      ...(record ? (JSON.parse(record) as Kept) : undefined),
      displayName: display_name,
      senderAddress: sender_address || address,
      mailbox: address,
      enabled: is_off === 0,
      authorizedUsers: [
        ...new Set([address, sender_address || address, ...(first ? [first.email] : []), ...all.map(({ email }) => email)]),
      ],
    };
    if (first) {
      const isInvited = first.password === invited_password && (ends_at ?? 0) > Date.now();
      const status = first.password_state !== 'starting' ? 'active' : isInvited ? 'invited' : 'pending';
      portalAccounts[id] = {
        status,
        alias: first.email,
        wasUsed: first.has_chosen === 1,
        ...(status === 'invited' && { invitationExpiresAt: new Date(ends_at!).toISOString() }),
      };
    }
    // Without it nobody could look after the others. One of several can leave.
    const isLast = first?.is_admin && !administrators.some((other) => other.id !== first.id);
    const behind = isLast ? mailboxesBehind(database, first).filter((one) => one.id === id || one.is_off === 0) : [];
    if (behind.length === 1 && behind[0]!.id === id) protectedAliases.push(address.toLowerCase());
  }
  const { domains, lights } = mailDomains(platform);
  return {
    profiles,
    portalAccounts,
    organizations: named(organisationNames(platform)),
    organizationNumbers: settings.exampleData ? { zunt: '001', atelier: '014', partner: '020' } : {},
    organizationLabels: {},
    teams: named(settings.exampleData ? TEAMS : teamsIn(profiles)),
    domains: Object.fromEntries(domains.map((name) => [name, { enabled: true, status: lights[name]?.ready ? 'active' : 'waiting' }])),
    protectedAliases,
    revisions: { profiles: row<{ revision: number }>(database, 'select revision from provisioning_revision')!.revision },
  };
}

/** Whose a mailbox is. */
export const ownerOf = ({ database }: Platform, { portalAccounts }: AdminConfig, id: string): string | undefined =>
  personAt(database, portalAccounts[id]?.alias ?? '')?.id;
