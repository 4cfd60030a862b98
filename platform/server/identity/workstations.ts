// Bank workstations: an administrator approves a device from an invitation, and is then let into the bank desk from it, with a second
// step each time.

import { row, run } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { hashToken, newToken, type Person, personById, signedIn } from '../base/people/sessions.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, optional, readFields, record, text } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { hasAuthenticator, takeCode } from './authenticator.ts';
import { deviceOf } from './devices.ts';
import { askForPasskey, checkPasskey, passkeysOf } from './passkeys.ts';

interface Workstation {
  id: string;
  label: string;
  device_name: string;
  recipient: string;
  device: string;
}
const INVITATION_MS = 7 * 24 * 3600_000;
const ENTRY_MS = 60_000;

/** The bank desk is a site of its own. Without a setting it is the example desk, beside this site. */
export function bankOrigin(asked: Asked, { settings }: Platform): string {
  const { protocol, host, port } = new URL(openedAt(asked));
  const beside = `${protocol}//bank.${host}`;
  return settings.bankDesk || (URL.canParse(beside) ? beside : `${protocol}//bank.localhost:${port}`);
}

/** Invites an administrator to approve a device. Only the invitation's link holds the token. */
export function inviteWorkstation(platform: Platform, invited: { label: string; deviceName: string; recipient: string }): string {
  const token = newToken();
  run(
    platform.database,
    'insert into workstations (id, invitation, label, device_name, recipient, ends_at) values (?, ?, ?, ?, ?, ?)',
    crypto.randomUUID(),
    hashToken(token),
    invited.label,
    invited.deviceName,
    invited.recipient,
    Date.now() + INVITATION_MS,
  );
  return token;
}

/** Whom a one-time entry code lets into the bank desk, for whoever knows what the challenge was made from. */
export function takeBankEntry(platform: Platform, code: string, challenge: string): { person: string; label: string } | undefined {
  return row(
    platform.database,
    'delete from bank_entries where code = ? and challenge = ? and ends_at > ? returning person, label',
    hashToken(code),
    challenge,
    Date.now(),
  );
}

/** Lets a person into the bank desk once. The address leads them there. */
export function letIntoBankDesk(
  asked: Asked,
  platform: Platform,
  { person, label, challenge, state }: { person: string; label: string; challenge: string; state: string },
): string {
  requireDeskRight(personById(platform.database, person));
  const entry = newToken();
  run(platform.database, 'delete from bank_entries where ends_at < ?', Date.now());
  run(
    platform.database,
    'insert into bank_entries values (?, ?, ?, ?, ?)',
    hashToken(entry),
    person,
    label,
    challenge,
    Date.now() + ENTRY_MS,
  );
  const redirect = new URL('/access/complete', bankOrigin(asked, platform));
  redirect.searchParams.set('code', entry);
  if (state) redirect.searchParams.set('state', state);
  return redirect.href;
}

/** The workstation that this device was approved as last, whoever sits there. */
export const approvedHere = (asked: Asked, platform: Platform): Pick<Workstation, 'label' | 'recipient'> | undefined =>
  row(platform.database, 'select label, recipient from workstations where device = ? order by rowid desc', deviceOf(asked, platform));

/** Whoever approved a workstation may have left the administration since. */
export const requireDeskRight = (person: Person | undefined): Person =>
  person?.isAdmin ? person : refuse(403, 'The private bank desk is for administrators.');

const requireAdministrator = (asked: Asked, platform: Platform): Person =>
  requireDeskRight(signedIn(asked, platform, 'admin') ?? signedIn(asked, platform, 'member') ?? refuse(401, 'Please sign in first.'));

const contextOf = (platform: Platform, person: Person, { label, device_name, recipient, device }: Workstation) => ({
  label,
  deviceName: device_name,
  recipient: personById(platform.database, recipient)?.name,
  state: device ? 'redeemed' : 'invited',
  authenticator: hasAuthenticator(platform, person.id),
  biometric: passkeysOf(platform, person.id).length > 0,
});

function invitedWorkstation(platform: Platform, person: Person, token: string): Workstation {
  const found =
    row<Workstation>(
      platform.database,
      "select * from workstations where invitation = ? and (ends_at > ? or device <> '')",
      hashToken(token),
      Date.now(),
    ) ?? refuse(404, 'This invitation has ended. Ask the bank for a new one.');
  return found.recipient === person.id ? found : refuse(403, 'This invitation is for another administrator.');
}

const connection = {
  state: text,
  codeChallenge: text,
  code: text,
  biometric: optional(record({ token: text, credential: anything })),
};

function approvedWorkstation(asked: Asked, platform: Platform, person: Person, codeChallenge: string): Workstation {
  if (!codeChallenge) refuse(400, 'Please start at the bank desk.');
  return (
    row(
      platform.database,
      'select * from workstations where device = ? and recipient = ? order by rowid desc',
      deviceOf(asked, platform),
      person.id,
    ) ?? refuse(403, 'This device is not an approved workstation of yours. Ask the bank for an invitation.')
  );
}

export const workstations: Subsystem = {
  name: 'workstations',
  tables: [
    `create table workstations (id text primary key, invitation text not null unique, label text not null, device_name text not null, recipient text not null references people on delete cascade,
       device text not null default '', ends_at integer not null);
     create table bank_entries (code text primary key, person text not null references people on delete cascade, label text not null, challenge text not null, ends_at integer not null);`,
  ],
  routes(app, platform) {
    const { database } = platform;

    app.get('/bank/workstations/invite/:token', forGuests, (asked) =>
      page(asked, platform, 'workstation', {
        words: {
          title: 'Approve a bank workstation',
          mode: 'invite',
          bankOrigin: bankOrigin(asked, platform),
          restart: asked.req.path,
          invitation: openedAt(asked) + asked.req.path,
        },
      }),
    );
    app.get('/bank/workstations/connect', forGuests, (asked) => {
      const origin = bankOrigin(asked, platform);
      const { state = '', code_challenge: challenge = '' } = asked.req.query();
      const words = {
        title: 'Private bank desk',
        mode: 'connect',
        bankOrigin: origin,
        restart: `${origin}/access/start`,
        state,
        challenge,
      };
      return page(asked, platform, 'workstation', { words });
    });

    app.post('/bank/workstations/invite/context', forGuests, async (asked) => {
      const person = requireAdministrator(asked, platform);
      const { token } = await readFields(asked, { token: text });
      return asked.json(contextOf(platform, person, invitedWorkstation(platform, person, token)));
    });

    app.post('/bank/workstations/invite/redeem', forGuests, async (asked) => {
      const person = requireAdministrator(asked, platform);
      const { token } = await readFields(asked, { token: text });
      const { id } = invitedWorkstation(platform, person, token);
      const device = deviceOf(asked, platform);
      if (!run(database, "update workstations set device = ? where id = ? and device in ('', ?)", device, id, device)) {
        refuse(409, 'This invitation was used on another device.');
      }
      return asked.json(contextOf(platform, person, invitedWorkstation(platform, person, token)));
    });

    app.post('/bank/workstations/connect/context', forGuests, async (asked) => {
      const person = requireAdministrator(asked, platform);
      const { codeChallenge } = await readFields(asked, connection);
      return asked.json(contextOf(platform, person, approvedWorkstation(asked, platform, person, codeChallenge)));
    });

    app.post('/bank/workstations/connect/biometric', forGuests, async (asked) => {
      const person = requireAdministrator(asked, platform);
      const { codeChallenge } = await readFields(asked, connection);
      approvedWorkstation(asked, platform, person, codeChallenge);
      return asked.json(await askForPasskey(asked, platform, person.id, `bank ${codeChallenge}`));
    });

    app.post('/bank/workstations/connect', forGuests, async (asked) => {
      const person = requireAdministrator(asked, platform);
      const { state, codeChallenge, code, biometric } = await readFields(asked, connection);
      const { label } = approvedWorkstation(asked, platform, person, codeChallenge);
      if (biometric) await checkPasskey(asked, platform, person.id, `bank ${codeChallenge}`, biometric);
      else takeCode(asked, platform, person.id, code);
      return asked.json({ redirectUrl: letIntoBankDesk(asked, platform, { person: person.id, label, challenge: codeChallenge, state }) });
    });
  },
};
