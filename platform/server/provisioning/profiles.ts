// The mailboxes of the house as administrators keep them.
import type { AdminConfig, PortalAccount, ProvisionedProfile } from '#contacts/rules/provisioning.ts';
import { inOneStep, row, rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Person, personAt, personById } from '../base/sessions.ts';
import { mailDomains } from '../contacts/domains.ts';
import { addMember, type Login, logins, newPassword, savePassword } from '../identity/member-passwords.ts';
import { addMailbox, allMailboxes, changeMailbox, readers, removeMailbox, setReaders, soleReaders } from '../mail/mailboxes.ts';
import { addressProblem } from './new-address.ts';

export const profileTables = [
  `create table provisioned_profiles (mailbox text primary key references mailboxes on delete cascade, owner text references people on delete set null, record text not null);
   create table provisioning_revision (revision integer not null);
   insert into provisioning_revision values (1);`,
];

/** What is kept beside the mailbox itself and the people who use it. */
type Kept = Omit<ProvisionedProfile, 'displayName' | 'senderAddress' | 'mailbox' | 'enabled' | 'authorizedUsers'>;
const NEW: Kept = {
  ...{ recoveryEmail: '', phone: '', cloudGB: 2, blockedReason: '', blockedAt: '', blockedBy: '' },
  ...{ organizationId: '', teamIds: [], division: '', productAdmin: false },
};

/** Examples: nobody founds organisations or teams from here. */
const ORGANISATIONS = { zunt: 'ZUNT', atelier: 'Atelier Rossi', partner: 'Berg & Partner' };
const TEAMS = { support: 'Support', sales: 'Sales', leasing: 'Leasing' };
const named = (names: Record<string, string>) => Object.fromEntries(Object.entries(names).map(([id, name]) => [id, { name }]));

/** What is kept here of a mailbox. */
interface ProfileRow {
  record: string | null;
  owner: string | null;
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
  const kept = new Map(
    rows<ProfileRow & { id: string }>(
      database,
      `select mailbox as id, record, owner, password as invited_password, ends_at
       from provisioned_profiles full join mailbox_invitations using (mailbox)`,
    ).map((row) => [row.id, row]),
  );
  for (const { id, address, display_name, sender_address, is_off } of allMailboxes(database)) {
    const { record, owner, invited_password, ends_at }: Partial<ProfileRow> = kept.get(id) ?? {};
    const all = usersOf.get(id) ?? [];
    const first = all.find((user) => user.id === owner) ?? all[0];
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
        ...(status === 'invited' && { invitationExpiresAt: new Date(ends_at!).toISOString() }),
      };
    }
    // Without it nobody could look after the others.
    if (first?.is_admin && first.email.toLowerCase() === address.toLowerCase()) protectedAliases.push(address.toLowerCase());
  }
  const { domains, lights } = mailDomains(settings);
  return {
    profiles,
    portalAccounts,
    organizations: named(ORGANISATIONS),
    organizationNumbers: { zunt: '001', atelier: '014', partner: '020' },
    organizationLabels: {},
    teams: named(TEAMS),
    domains: Object.fromEntries(domains.map((name) => [name, { enabled: true, status: lights[name]?.ready ? 'active' : 'waiting' }])),
    protectedAliases,
    revisions: { profiles: row<{ revision: number }>(database, 'select revision from provisioning_revision')!.revision },
  };
}

/** Takes a write that knew the profiles as they are now. */
function nextRevision({ database }: Platform, revision: number): void {
  if (run(database, 'update provisioning_revision set revision = revision + 1 where revision = ?', revision) === 0)
    refuse(409, 'Somebody else changed the mailboxes in the meantime. Save again to go on.');
}

interface Write {
  id: string;
  profile: Omit<ProvisionedProfile, 'mailbox' | 'blockedAt' | 'blockedBy'>;
  revision: number;
  password: string;
}

export function writeProfile(platform: Platform, by: Person, { id, profile, revision, password }: Write): void {
  const { database } = platform;
  const config = adminConfig(platform);
  const before = config.profiles[id];
  const { displayName, senderAddress, enabled, authorizedUsers, ...kept } = profile;
  // The answer to the first request may have been lost on its way.
  const isSame =
    before &&
    config.revisions.profiles === revision + 1 &&
    Object.entries(profile).every(([key, value]) => JSON.stringify(before[key as keyof ProvisionedProfile]) === JSON.stringify(value));
  if (isSame) return;
  if (before && !enabled && before.enabled && config.protectedAliases.includes(before.mailbox.toLowerCase()))
    refuse(403, "This mailbox is protected and can't be blocked.");
  if (!enabled && !kept.blockedReason) refuse(400, 'Enter a reason for blocking this mailbox.');
  inOneStep(database, () => {
    nextRevision(platform, revision);
    const owner = before ? ownerOf(platform, config, id) : addOwner(platform, { id, displayName, senderAddress, password });
    if (before && password && owner) savePassword(platform, owner, newPassword({ password, passwordRepeat: password }), 'starting');
    changeMailbox(database, id, { name: displayName, isOff: !enabled });
    const isNewBlock = !enabled && (before?.enabled ?? true);
    const block = enabled
      ? { blockedReason: '', blockedAt: '', blockedBy: '' }
      : isNewBlock
        ? { blockedAt: new Date().toISOString(), blockedBy: by.name }
        : { blockedAt: before!.blockedAt, blockedBy: before!.blockedBy };
    const record: Kept = { ...kept, ...block, blockedReason: enabled ? '' : kept.blockedReason };
    run(database, 'insert or replace into provisioned_profiles values (?, ?, ?)', id, owner ?? null, JSON.stringify(record));
    const own = [before?.mailbox ?? senderAddress, before?.senderAddress ?? senderAddress].map((address) => address.toLowerCase());
    const others = authorizedUsers.filter((address) => !own.includes(address.toLowerCase())).map((address) => memberOf(platform, address));
    setReaders(database, id, [...(owner ? [owner] : []), ...others]);
  });
}

export const ownerOf = ({ database }: Platform, { portalAccounts }: AdminConfig, id: string): string | undefined =>
  personAt(database, portalAccounts[id]?.alias ?? '')?.id;

/** Whoever a mailbox is made for signs in with its address. */
function addOwner(
  platform: Platform,
  { id, displayName, senderAddress, password }: Pick<Write, 'id' | 'password'> & Pick<ProvisionedProfile, 'displayName' | 'senderAddress'>,
): string {
  const { database, settings } = platform;
  const address = senderAddress.toLowerCase();
  const domain = address.split('@')[1] ?? '';
  if (!mailDomains(settings).lights[domain]?.ready) refuse(400, `${domain} is not active yet`);
  const problem = addressProblem(platform, address);
  if (problem) refuse(409, problem);
  if (!/^[a-z0-9-]{4,40}$/.test(id) || personById(database, id)) refuse(400, 'This mailbox needs a new id.');
  const starting = newPassword({ password, passwordRepeat: password });
  addMember(database, { id, name: displayName, email: address, password: starting });
  addMailbox(platform, id, address, displayName);
  return id;
}

/** The member behind an address: the one they sign in with, or that of a mailbox that is theirs alone. */
function memberOf({ database }: Platform, address: string): string {
  const member = personAt(database, address)?.id ?? soleReaders(database).get(address.toLowerCase());
  return member ?? refuse(400, `${address} is no member's address, so they cannot use this mailbox.`);
}

export function deleteProfile(platform: Platform, id: string, revision: number): void {
  const { profiles, protectedAliases } = adminConfig(platform);
  const profile = profiles[id];
  if (!profile) return;
  if (protectedAliases.includes(profile.mailbox.toLowerCase())) refuse(403, "This mailbox is protected and can't be deleted.");
  inOneStep(platform.database, () => {
    nextRevision(platform, revision);
    removeMailbox(platform.database, id);
  });
}
