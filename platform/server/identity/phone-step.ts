// A sign-in confirmed on the person's phone: this device shows a QR code, the phone opens its address and asks for a passkey there.
import QRCode from 'qrcode';
import { deviceLabel } from '#identity/rules/device-label.ts';
import { row, run } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { hashToken, newToken, personById } from '../base/people/sessions.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, readFields, text } from '../base/requests/fields.ts';
import { page } from '../base/site/pages.ts';
import { askForPasskey, checkPasskey } from './passkeys.ts';
import { passStage, waitingSignIn } from './sign-ins.ts';

export const phoneTables = `
  create table phone_codes (id text primary key, sign_in text not null references sign_ins on delete cascade, person text not null, origin text not null, device text not null,
    ends_at integer not null, is_confirmed integer not null default 0);`;

const CODE_MS = 2 * 60_000;
const PURPOSE = 'phone';
const EXPIRED = 'This code has expired.';

interface PhoneCode {
  id: string;
  sign_in: string;
  person: string;
  origin: string;
  device: string;
  is_confirmed: number;
}

export function phoneRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;
  /** The code that an id names, while it lasts or once it was confirmed. */
  const codeOf = (id: string): PhoneCode | undefined =>
    row(database, 'select * from phone_codes where id = ? and (ends_at > ? or is_confirmed = 1)', hashToken(id), Date.now());
  const addressOf = ({ origin }: { origin: string }, id: string): string => `${origin}/phone-step#${id}`;

  app.post('/auth/sign-in/phone', forGuests, async (asked) => {
    const { token } = await readFields(asked, { token: text });
    const { person } = waitingSignIn(asked, platform, token, 'second-step');
    const id = newToken();
    const { origin } = new URL(asked.req.header('Origin')!);
    run(
      database,
      'insert into phone_codes (id, sign_in, person, origin, device, ends_at) values (?, ?, ?, ?, ?, ?)',
      hashToken(id),
      hashToken(token),
      person,
      origin,
      deviceLabel(asked.req.header('User-Agent') ?? ''),
      Date.now() + CODE_MS,
    );
    // With example data a second browser can play the phone, so the address stands beside its picture.
    return asked.json({ id, ...(settings.exampleData && { link: addressOf({ origin }, id) }) });
  });

  app.get('/auth/sign-in/phone/qr', forGuests, async (asked) => {
    const id = asked.req.query('c') ?? '';
    const code = codeOf(id) ?? refuse(404, EXPIRED);
    const picture = await QRCode.toString(addressOf(code, id), { type: 'svg', margin: 2 });
    return asked.body(picture, 200, { 'Content-Type': 'image/svg+xml' });
  });

  app.post('/auth/sign-in/phone/status', forGuests, async (asked) => {
    const { token, id } = await readFields(asked, { token: text, id: text });
    waitingSignIn(asked, platform, token, 'second-step');
    const code = codeOf(id);
    if (!code || code.sign_in !== hashToken(token)) refuse(401, EXPIRED);
    if (!code.is_confirmed) return asked.json({ waiting: true });
    return asked.json(await passStage(asked, platform, 'second-step', { token, proof: id }, () => {}));
  });

  app.get('/phone-step', forGuests, (asked) => page(asked, platform, 'phone-step'));

  app.post('/auth/phone-step/options', forGuests, async (asked) => {
    const { id } = await readFields(asked, { id: text });
    const { person, device } = codeOf(id) ?? refuse(401, EXPIRED);
    return asked.json({
      name: personById(database, person)?.name,
      device: device === 'This device' ? 'another device' : device,
      ...(await askForPasskey(asked, platform, person, PURPOSE + hashToken(id))),
    });
  });

  app.post('/auth/phone-step', forGuests, async (asked) => {
    const { id, token, credential } = await readFields(asked, { id: text, token: text, credential: anything });
    const code = codeOf(id) ?? refuse(401, EXPIRED);
    if (!code.is_confirmed) {
      await checkPasskey(asked, platform, code.person, PURPOSE + code.id, { token, credential });
      run(database, 'update phone_codes set is_confirmed = 1 where id = ?', code.id);
    }
    return asked.json({});
  });
}
