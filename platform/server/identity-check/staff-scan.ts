// A bank workstation lets its administrator in who scans a code there and shows their face on the phone: the workstation draws the code,
// the phone confirms, and the workstation goes on.

import QRCode from 'qrcode';
import type { BioOptions } from '#identity-check/rules/bio.ts';
import { FACE_ACTIONS, type FaceAction, hasSwept } from '#identity-check/rules/face.ts';
import type { StaffScanOptions } from '#identity-check/rules/staff-scan.ts';
import { row, run } from '../base/data/database.ts';
import { markOf } from '../base/data/secrets.ts';
import { forGuests } from '../base/people/access.ts';
import { hashToken, newToken, signedIn } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, list, number, oneOf, optional, readFields, readForm, record, text, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { deviceOf } from '../identity/devices.ts';
import { askForPasskey, checkPasskey } from '../identity/passkeys.ts';
import { approvedHere, bankOrigin, letIntoBankDesk, requireDeskRight } from '../identity/workstations.ts';
import { kycStatus } from './store.ts';

export const staffScanTables = `create table staff_scans (id text primary key, device text not null, label text not null, person text not null references people on delete cascade,
  desk_state text not null, challenge text not null, state text not null default 'pending', ends_at integer not null);`;

interface StaffScan {
  id: string;
  device: string;
  label: string;
  person: string;
  desk_state: string;
  challenge: string;
  state: string;
}

const ENDS_MS = 5 * 60_000;
/** A code on the workstation looks so often whether it was confirmed. */
const LOOK_SECONDS = 2;
/** Two pictures of a face that turned are never the same. */
const LEAST_MOTION = 0.002;
/** From one profile to the other, and one thing that no picture does. */
const ACTIONS: readonly FaceAction[] = ['left', 'right', 'blink'];

export function staffScanRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const find = (token = ''): StaffScan | undefined =>
    row(database, 'select * from staff_scans where id = ? and ends_at > ?', hashToken(token), Date.now());
  const atWorkstation = (asked: Asked): StaffScan | undefined => {
    const scan = find(asked.req.param('token'));
    return scan?.device === deviceOf(asked, platform) ? scan : undefined;
  };

  app.post('/bank/workstations/scan', forGuests, async (asked) => {
    const { state, challenge } = await readForm(asked, { state: textUpTo(200), challenge: textUpTo(200) });
    const { label, recipient } = approvedHere(asked, platform) ?? refuse(403, 'This device is not an approved workstation.');
    if (!challenge) refuse(400, 'Please start at the bank desk.');
    const token = newToken();
    run(database, 'delete from staff_scans where ends_at < ?', Date.now());
    run(
      database,
      'insert into staff_scans (id, device, label, person, desk_state, challenge, ends_at) values (?, ?, ?, ?, ?, ?, ?)',
      ...[hashToken(token), deviceOf(asked, platform), label, recipient, state, challenge, Date.now() + ENDS_MS],
    );
    return asked.redirect(`/bank/workstations/scan/${token}`, 303);
  });

  app.get('/bank/workstations/scan/:token', forGuests, async (asked) => {
    const scan = atWorkstation(asked);
    const view = !scan ? 'ended' : scan.state === 'confirmed' ? 'confirmed' : 'code';
    const address = `${openedAt(asked)}/staff-scan/${asked.req.param('token')}`;
    const code = view === 'code' ? await QRCode.toDataURL(address, { margin: 1, width: 400 }) : '';
    const answer = await page(asked, platform, 'staff-scan', {
      words: { view, code, token: asked.req.param('token') ?? '', restart: `${bankOrigin(asked, platform)}/access/start` },
    });
    if (view === 'code') answer.headers.set('Refresh', String(LOOK_SECONDS));
    return answer;
  });

  app.post('/bank/workstations/scan/:token/continue', forGuests, (asked) => {
    const scan = atWorkstation(asked);
    if (scan?.state !== 'confirmed') refuse(403, 'Open a new QR code.');
    run(database, 'delete from staff_scans where id = ?', scan.id);
    return asked.redirect(letIntoBankDesk(asked, platform, { ...scan, state: scan.desk_state }), 303);
  });

  const phone = '/staff-scan/:token';
  app.get(phone, forGuests, (asked) => page(asked, platform, 'staff-scan', { words: { view: 'phone' } }));

  /** The sign-in that the phone's own person may confirm. */
  function own(asked: Asked): StaffScan {
    const person = signedIn(asked, platform, 'member') ?? signedIn(asked, platform, 'admin');
    if (!person) refuse(401, 'Sign in to ZUNT on this phone first, then scan the code again.');
    const scan = find(asked.req.param('token')) ?? refuse(404, 'Open a new QR code.');
    if (scan.person !== person.id) refuse(403, 'This workstation is for another administrator.');
    requireDeskRight(person);
    return scan;
  }
  const purposeOf = ({ id }: StaffScan): string => `staff scan ${id}`;
  /** Says what the face was asked for, under a mark that only this server can make. */
  const asksFor = (scan: StaffScan, token: string): string => `${token} ${markOf(platform, `staff scan of ${scan.id}: ${token}`)}`;

  app.post(`${phone}/status`, forGuests, (asked) => asked.json({ state: own(asked).state }));
  app.post(`${phone}/finish`, forGuests, (asked) => asked.json({ confirmed: own(asked).state === 'confirmed' }));

  app.post(`${phone}/options`, forGuests, async (asked) => {
    const scan = own(asked);
    const { token, options } = await askForPasskey(asked, platform, scan.person, purposeOf(scan));
    return asked.json({
      options: options as BioOptions['options'],
      actions: [...ACTIONS],
      token: asksFor(scan, token),
    } satisfies StaffScanOptions);
  });

  app.post(`${phone}/verify`, forGuests, async (asked) => {
    const scan = own(asked);
    const sent = await readFields(asked, {
      token: text,
      credential: anything,
      photos: list(text),
      presence: (given) => (Array.isArray(given) ? given.length : 0),
      motion: optional((given, name) => (given === null ? 0 : number(given, name))),
      face: record({ seen: list(oneOf(...FACE_ACTIONS)), pose: record({ left: optional(number), right: optional(number) }) }),
    });
    const [token = ''] = sent.token.split(' ');
    if (sent.token !== asksFor(scan, token)) refuse(403, 'Open a new QR code.');
    await checkPasskey(asked, platform, scan.person, purposeOf(scan), { token, credential: sent.credential });
    if (kycStatus(database, scan.person).state !== 'operative')
      refuse(403, 'There is no approved ID in your Vadozud Evereravo to compare your face with.');
    const hasFollowed =
      sent.presence === ACTIONS.length + 1 && sent.photos.length === sent.presence && sent.face.seen.join() === ACTIONS.join();
    if (!hasSwept(sent.face.pose) || !hasFollowed || (sent.motion ?? 0) < LEAST_MOTION)
      refuse(403, 'Your face could not be compared with your ID. Open a new QR code.');
    run(database, "update staff_scans set state = 'confirmed' where id = ?", scan.id);
    return asked.json({ url: asked.req.path.replace(/\/verify$/, '') });
  });
}
