// What a person sets up for their own second step.
import QRCode from 'qrcode';
import { run } from '../base/database.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { requirePerson } from '../base/sessions.ts';
import {
  backupCodesLeft,
  confirmAuthenticator,
  hasAuthenticator,
  removeAuthenticator,
  startAuthenticator,
  takeCode,
} from './authenticator.ts';
import { addPasskey, offerPasskey, passkeysOf } from './passkeys.ts';

const settingsOf = (platform: Platform, person: string) => ({
  authenticator: hasAuthenticator(platform, person),
  backupCodesLeft: backupCodesLeft(platform, person),
  biometrics: passkeysOf(platform, person).map(({ id, label, created_at }) => ({ id, label, createdAt: created_at })),
});

export const securitySettings: Subsystem = {
  name: 'security-settings',
  tables: [],
  routes(app, platform) {
    app.get('/auth/security', (asked) => asked.json(settingsOf(platform, requirePerson(asked, platform).id)));

    app.post('/auth/security/authenticator/start', async (asked) => {
      const { secret, address } = startAuthenticator(platform, requirePerson(asked, platform));
      const picture = await QRCode.toString(address, { type: 'svg', margin: 2 });
      return asked.json({ secret, qr: `data:image/svg+xml;base64,${Buffer.from(picture).toString('base64')}` });
    });

    app.post('/auth/security/authenticator/confirm', async (asked) => {
      const person = requirePerson(asked, platform);
      const { code } = await asked.req.json<{ code?: unknown }>();
      return asked.json({ backupCodes: confirmAuthenticator(asked, platform, person.id, code) });
    });

    app.post('/auth/security/authenticator/remove', async (asked) => {
      const person = requirePerson(asked, platform);
      const { code } = await asked.req.json<{ code?: unknown }>();
      if (hasAuthenticator(platform, person.id)) {
        takeCode(asked, platform, person.id, code);
        removeAuthenticator(platform, person.id);
      }
      return asked.json(settingsOf(platform, person.id));
    });

    app.post('/auth/security/biometric/options', async (asked) =>
      asked.json(await offerPasskey(asked, platform, requirePerson(asked, platform))),
    );

    app.post('/auth/security/biometric', async (asked) => {
      const person = requirePerson(asked, platform);
      const { token, credential, label } = await asked.req.json<{ token?: unknown; credential?: unknown; label?: unknown }>();
      await addPasskey(asked, platform, person, { token, credential, label: String(label || 'This device').slice(0, 40) });
      return asked.json(settingsOf(platform, person.id));
    });

    app.post('/auth/security/biometric/remove', async (asked) => {
      const person = requirePerson(asked, platform);
      const { id } = await asked.req.json<{ id?: unknown }>();
      run(platform.database, 'delete from passkeys where id = ? and person = ?', String(id), person.id);
      return asked.json(settingsOf(platform, person.id));
    });
  },
};
