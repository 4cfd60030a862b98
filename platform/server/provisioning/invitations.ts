// The way into a new mailbox: a link, also as a QR code, behind which its owner chooses a password.

import QRCode from 'qrcode';
import type { AdminConfig, MailboxActivation } from '#contacts/rules/provisioning.ts';
import { row, run } from '../base/data/database.ts';
import { lock, unlock } from '../base/data/secrets.ts';
import { forGuests } from '../base/people/access.ts';
import { hashToken, newToken, type Person, personById } from '../base/people/sessions.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { signOutEverywhere } from '../identity/devices.ts';
import { savePassword, storedPassword } from '../identity/member-passwords.ts';
import { goOn } from '../identity/sign-ins.ts';
import { typeable } from '../identity/typeable.ts';
import { writeFromHouse } from '../mail/house-addresses.ts';
import { adminConfig, ownerOf } from './config.ts';
import { configFor, forOrganisations, requireReach, requireWayIn } from './organisations.ts';

/** The link is locked, so that it can be shown again. It opens nothing once its person has another password. */
export const invitationTables = [
  `create table mailbox_invitations (mailbox text primary key references mailboxes on delete cascade, person text not null references people on delete cascade,
     token text not null unique, locked text not null, password text not null, ends_at integer not null);`,
];

const LIVES_MS = 7 * 24 * 3600_000;

interface Invitation {
  person: string;
  password: string;
  locked: string;
  ends_at: number;
}

function liveInvitation(platform: Platform, by: 'mailbox' | 'token', value: string): Invitation | undefined {
  const sql = `select * from mailbox_invitations where ${by} = ? and ends_at > ?`;
  const found = row<Invitation>(platform.database, sql, value, Date.now());
  const { password, state } = (found && storedPassword(platform, found.person)) ?? {};
  return found && state === 'starting' && password === found.password ? found : undefined;
}

const invitationOf = (platform: Platform, mailbox: string): Invitation | undefined => liveInvitation(platform, 'mailbox', mailbox);

/** Gives the token of the way in. */
export function invite(platform: Platform, mailbox: string, person: string): string {
  const token = newToken();
  run(
    platform.database,
    'insert or replace into mailbox_invitations values (?, ?, ?, ?, ?, ?)',
    ...[mailbox, person, hashToken(token), lock(platform, token), storedPassword(platform, person).password, Date.now() + LIVES_MS],
  );
  return token;
}

async function activationOf(platform: Platform, origin: string, mailbox: string): Promise<MailboxActivation | undefined> {
  const account = adminConfig(platform).portalAccounts[mailbox];
  const invitation = invitationOf(platform, mailbox);
  if (!account || (!invitation && account.status !== 'active')) return undefined;
  // What stands behind the # stays out of every server's log.
  const activationUrl = invitation ? `${origin}/register#activate=${unlock(platform, invitation.locked)}` : `${origin}/register`;
  return {
    status: invitation ? 'invited' : 'active',
    activationUrl,
    activationQrDataUrl: await QRCode.toDataURL(activationUrl, { margin: 2, width: 440 }),
    invitationExpiresAt: invitation ? new Date(invitation.ends_at).toISOString() : '',
    alias: account.alias,
    emailedTo: [],
    notifyError: '',
  };
}

/** Mail reaches people here alone; about everybody else the administrator hears that it did not. */
function send(
  platform: Platform,
  to: string,
  { status, activationUrl, alias }: MailboxActivation,
): Pick<MailboxActivation, 'emailedTo' | 'notifyError'> {
  if (!to) return { emailedTo: [], notifyError: '' };
  if (to === alias.toLowerCase() && status === 'invited') return { emailedTo: [], notifyError: `${to} opens with this link alone` };
  const content = `Your mailbox ${alias} is ready. Open this link to activate it:\n\n${activationUrl}`;
  const isDelivered = writeFromHouse(platform, 'noreply', to, 'Your ZUNT Land mailbox', content);
  return isDelivered ? { emailedTo: [to], notifyError: '' } : { emailedTo: [], notifyError: `${to} cannot be reached from here` };
}

export function invitationRoutes(app: App, platform: Platform): void {
  const path = '/admin/api/profiles/:id/invitation';
  /** Who has a new link can choose the password of whoever it is for; that of the sign-in page tells nothing. */
  function requireInviter(by: Person, config: AdminConfig, id: string, isNew: boolean): void {
    requireReach(platform, by, config, id);
    if (isNew || invitationOf(platform, id)) requireWayIn(platform, by, config, id);
  }
  app.get(path, forOrganisations, async (asked) => {
    const id = asked.req.param('id');
    requireInviter(asked.get('person'), adminConfig(platform), id, false);
    return asked.json({ activation: await activationOf(platform, openedAt(asked), id) });
  });
  app.post(path, forOrganisations, async (asked) => {
    const wanted = await readFields(asked, { reset: flag, existing: flag, deliverTo: optional(textUpTo(320)), requestId: text });
    const id = asked.req.param('id');
    const config = adminConfig(platform);
    requireInviter(asked.get('person'), config, id, !wanted.existing);
    const profile = config.profiles[id] ?? refuse(404, 'This mailbox is no longer there.');
    const person = ownerOf(platform, config, id) ?? refuse(409, 'Nobody signs in to this mailbox.');
    const makeNew = (): void => {
      if (config.portalAccounts[id]?.status === 'active') {
        if (!wanted.reset) refuse(409, 'This mailbox is in use. A new QR resets its password.');
        if (person === asked.get('person').id) refuse(403, 'You cannot reset your own password here.');
        // Nobody ever sees this one.
        savePassword(platform, person, typeable(6, 5), 'starting');
        signOutEverywhere(platform, person);
      }
      invite(platform, id, person);
    };
    if (!wanted.existing) once(asked, platform, wanted.requestId, makeNew);
    const activation = await activationOf(platform, openedAt(asked), id);
    if (!activation) refuse(409, 'This QR no longer works. Create a new one.');
    const to = (wanted.deliverTo ?? profile.recoveryEmail).trim().toLowerCase();
    const sent = once(asked, platform, wanted.requestId && `${wanted.requestId} sent`, () => send(platform, to, activation));
    return asked.json({ ...configFor(platform, asked.get('person'), id), activation: { ...activation, ...sent } });
  });

  app.post('/auth/activation', forGuests, async (asked) => {
    const { token } = await readFields(asked, { token: text });
    const found = liveInvitation(platform, 'token', hashToken(token));
    if (!found) refuse(401, 'This link no longer works. Sign in with your own password, or ask your administrator for a new link.');
    const { email } = personById(platform.database, found.person)!;
    return asked.json({ ...goOn(asked, platform, { person: found.person, kind: 'member', typed: true }), address: email });
  });
}
