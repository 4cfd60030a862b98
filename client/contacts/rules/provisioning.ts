// Company mailboxes, as the server knows them and the address book shows them.
import type { SessionIdentity } from '#page/rules/person.ts';
import { searchable } from '#page/rules/searchable.ts';
import { FIRST_SIGNATURE, type SignatureDraft } from '#signature/rules/draft.ts';
import type { Contact } from './contact.ts';
import { isMailboxContact } from './contact-list.ts';

/** The platform's administrators, and those of an organisation for its mailboxes. */
export const canProvisionContacts = (identity?: SessionIdentity): boolean => !!identity?.isAdmin || !!identity?.isOrgAdmin;

/** Who has signed in once is reached by a new password, QR code or recovery address of the platform's administrators alone. */
export const mayChangeSignIn = (identity: SessionIdentity | undefined, account: PortalAccount | undefined): boolean =>
  !!identity?.isAdmin || account?.status !== 'active';

export const isOwnSignIn = (identity: SessionIdentity | undefined, { alias }: PortalAccount): boolean =>
  !!identity?.emails?.some((email) => lower(email) === lower(alias));

/** Nobody resets their own password by a code: they would be out until it came. */
export const mayRenewCode = (identity: SessionIdentity | undefined, account: PortalAccount | undefined): boolean =>
  mayChangeSignIn(identity, account) && (account?.status !== 'active' || !isOwnSignIn(identity, account));

/** Why what is done to a company mailbox can't be done to this contact. */
export function contactProvisionGateReason(identity: SessionIdentity | undefined, contact: { id?: string }, hasMailbox: boolean): string {
  if (!canProvisionContacts(identity)) return 'Requires administrator or organisation-admin access.';
  if (!isMailboxContact(contact)) return 'Select a provisioned mailbox first.';
  if (!hasMailbox) return "This mailbox hasn't been provisioned yet - save it first.";
  return "This action isn't available for the selected contact.";
}

/** Whether a new mailbox can have an address. */
export interface AliasAvailability {
  available: boolean;
  address: string;
  /** Why not, or who gets it back. */
  reason: string;
}

/** What is known of somebody who is about to register their own mailbox. */
export interface RegistrationSetup {
  name: string;
  email: string;
  domain: string;
}
export interface OwnMailbox {
  profileId: string;
}

/** A company mailbox, as the administration keeps it. */
export interface ProvisionedProfile {
  displayName: string;
  senderAddress: string;
  /** The mailbox's first address; it may send as another. */
  mailbox: string;
  /** The owner's private address, for a lost password. */
  recoveryEmail: string;
  phone: string;
  cloudGB: number;
  enabled: boolean;
  blockedReason: string;
  blockedAt: string;
  blockedBy: string;
  organizationId: string;
  teamIds: string[];
  division: string;
  /** The owner administers the products of that division. */
  productAdmin: boolean;
  /** The mailbox's own addresses, the one that its owner signs in with, and whoever else may use it. */
  authorizedUsers: string[];
  /** Of the mailbox that was asked for; absent while it has none. */
  signature?: SignatureDraft;
}

/** The owner's way into a mailbox. */
export interface PortalAccount {
  status: 'active' | 'invited' | 'pending';
  /** Until then the QR code that is out works. */
  invitationExpiresAt?: string;
  /** The address that they sign in with. */
  alias: string;
  /** They have chosen a password there, if only before the present one. */
  wasUsed: boolean;
}

/** The way into a mailbox, for its owner. */
export interface MailboxActivation {
  /** Of one that is active it is the sign-in page, and sending it changes nothing. */
  status: 'active' | 'invited';
  activationQrDataUrl: string;
  activationUrl: string;
  invitationExpiresAt: string;
  /** The address that the owner signs in with. */
  alias: string;
  emailedTo: string[];
  /** Why the mail with it could not be sent. */
  notifyError: string;
}

export interface AdminConfig {
  profiles: Record<string, ProvisionedProfile>;
  portalAccounts: Record<string, PortalAccount>;
  organizations: Record<string, { name: string }>;
  /** Their order, compared as text. */
  organizationNumbers: Record<string, string>;
  organizationLabels: Record<string, string>;
  teams: Record<string, { name: string }>;
  domains: Record<string, { enabled: boolean; status: string }>;
  /** Their mailboxes can be neither switched off nor deleted. */
  protectedAliases: string[];
  /** Sent back with every write. */
  revisions: { profiles: number };
  warning?: string;
}

/** A member's password, as far as an administrator may know it. */
export interface PasswordAccountRow {
  email: string;
  /** Who signs in with it, and whether a mailbox of theirs stands among the contacts. */
  name?: string;
  hasMailbox?: boolean;
  hasLogin: boolean;
  hasPassword: boolean;
  /** Blocked as compromised. */
  blocked: boolean;
  /** False when no link to set a new one reached the person. */
  linkSent?: boolean;
  /** A starting password. */
  mustChange: boolean;
  secondStep: boolean;
}

const lower = (text: string): string => text.trim().toLowerCase();

export const isProtectedMailboxAlias = ({ protectedAliases }: AdminConfig, { senderAddress, mailbox }: ProvisionedProfile): boolean =>
  [senderAddress, mailbox].some((address) => protectedAliases.includes(lower(address)));

/** Who may use a mailbox besides its owner. */
export function managingMembers({ authorizedUsers, mailbox, senderAddress }: ProvisionedProfile, owner = ''): string[] {
  const own = [mailbox, senderAddress, owner].map(lower);
  return authorizedUsers.filter((address) => !own.includes(lower(address)));
}

/** Everybody who may use a mailbox once it is saved: its own addresses first, at the end the managing members as they are now. */
export function authorisedUsers(
  own: readonly string[],
  before: readonly string[],
  loaded: readonly string[],
  now: readonly string[],
): string[] {
  const kept = before.filter((address) => !loaded.includes(address) || now.includes(address));
  // Whom somebody else took out meanwhile, such as a colleague who has left, doesn't come back.
  const added = now.filter((address) => !loaded.includes(address));
  return [...new Set([...own.filter(Boolean), ...kept, ...added])];
}

/** A mailbox's signature with what its owner's contact says of them. */
export function contactAlignedSignature(
  signature: Partial<SignatureDraft> = FIRST_SIGNATURE,
  { name, phones = [], jobTitle, department, organization }: Partial<Contact>,
): Partial<SignatureDraft> {
  const labelled = (label: string) => phones.find((phone) => phone.label === label);
  const phone = (labelled('mobile') ?? labelled('work') ?? phones[0])?.value;
  const work = [jobTitle, department, organization].filter((part) => !!part) as string[];
  const occupation = work.join('\n');
  // It may say more in words of its own. But an "Assistant Manager" is no "Manager".
  const isSaid = (part: string): boolean =>
    (signature.occupation ?? '')
      .split(part)
      .slice(0, -1)
      .some((before) => part !== jobTitle || !/\p{Lu}[\p{L}-]* $/u.test(before));
  const isSigned = work.every(isSaid);
  return {
    ...signature,
    name,
    ...(phone && { phone }),
    // Without markup of its own it is drawn from these lines.
    ...(!isSigned && { occupation, textHtml: '' }),
  };
}

const LINKING = /^\p{Ll}/u;

/** Whose name has no word of the one before is mostly somebody else. Words such as "van" are in many names. */
export function isAnothersName(name: string, before: string): boolean {
  const words = before.split(/[\s-]+/);
  const isKept = (word: string): boolean =>
    words.some((other) => searchable(word) === searchable(other) && !(LINKING.test(word) && LINKING.test(other)));
  return !name.split(/[\s-]+/).some(isKept);
}

/** The organisations on offer: by their numbers as texts, then by name. */
export function organisationChoices({
  organizations,
  organizationNumbers,
  organizationLabels,
}: AdminConfig): { id: string; label: string }[] {
  const byText = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0);
  return Object.entries(organizations)
    .map(([id, { name }]) => ({
      id,
      label: organizationLabels[id] || name || id,
      number: organizationNumbers[id] ?? '999',
      name: name || id,
    }))
    .sort((one, other) => byText(one.number, other.number) || byText(one.name, other.name));
}

/** For whoever can set a password, when nothing else leads the person back in. */
export const SET_HERE = "The platform's administrator sets a new password here and tells it to them.";

/** The state of an owner's sign-in, in words. */
export function describeContactPassword(row?: PasswordAccountRow): string {
  if (!row?.hasLogin) return 'No sign-in yet.';
  if (row.blocked && row.linkSent === false) return `Blocked as compromised - no link went out. ${SET_HERE}`;
  if (row.blocked) return 'Blocked as compromised - the person sets a new password with the link they were emailed.';
  if (!row.hasPassword) return 'No password yet - the person creates one with "Forgot password?".';
  const state = row.mustChange ? 'Starting password set - they choose their own when they next sign in.' : 'Password set.';
  return row.secondStep ? `${state} Second step is on.` : state;
}

/** The first reason why a mailbox cannot be used; empty when it can. The sign-in is absent while it could not be read. */
export function mailboxProblem({ domains }: AdminConfig, profile: ProvisionedProfile, signIn?: { row?: PasswordAccountRow }): string {
  const domain = profile.senderAddress.split('@')[1] ?? '';
  if (!profile.enabled) return 'This mailbox is switched off';
  if (profile.blockedReason) return 'This mailbox is blocked';
  if (!domains[domain]?.enabled || domains[domain].status !== 'active') return `${domain} is not active yet`;
  if (!signIn) return '';
  if (signIn.row?.blocked) return 'Its password is blocked as compromised';
  return signIn.row?.hasLogin && signIn.row.hasPassword ? '' : 'No sign-in yet - set a password';
}

const FIRST_SIGN_IN = 'At the first sign-in, under Sign-in and security: change the password and switch on Face ID / fingerprint.';

/** What the owner of a mailbox does with the QR code. */
export const deliverySteps = ({ status, alias }: MailboxActivation): string[] =>
  status === 'active'
    ? [
        'Scan with the phone or tablet camera, or open the link on a Mac or PC: ZUNT Land opens on iPhone/iPad, the app downloads on Android, Mac and PC.',
        `Sign in with ${alias || 'the mailbox address'} and the password.`,
        FIRST_SIGN_IN,
      ]
    : [
        'Scan with the phone or tablet camera, or open the link on a Mac or PC. iPhone/iPad: ZUNT Land opens at once. Android, Mac, PC: the app downloads, then tap Open the app and activate.',
        'The password is set up right there, in the app.',
        'This mailbox and all its addresses are in the app. Allow contact sync when asked.',
        FIRST_SIGN_IN,
      ];

/** The message that brings the link to the owner. */
export function deliveryMessage(
  { status, activationUrl }: MailboxActivation,
  { displayName, senderAddress }: Pick<ProvisionedProfile, 'displayName' | 'senderAddress'>,
  firstName = '',
): string {
  const first = firstName || displayName.trim().split(/\s+/)[0];
  const opens = 'Open this link on your phone: ZUNT Land opens (on Android the app installs first - allow "Install unknown apps" if asked)';
  const body =
    status === 'active'
      ? `your ZUNT Land mailbox ${senderAddress} is ready for you. ${opens} - then sign in with ${senderAddress} and your password.`
      : `your ZUNT Land mailbox ${senderAddress} is ready. ${opens} and activates your mailbox - you only choose your password.`;
  const security = 'At your first sign-in in the app, open Sign-in and security: change your password and switch on Face ID / fingerprint.';
  return [first ? `Hello ${first},` : 'Hello,', body, activationUrl, security].join('\n\n');
}
