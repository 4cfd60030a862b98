// What a person sets up for their own second step.

import QRCode from 'qrcode';
import type { SecuritySettings } from '#identity/rules/settings.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, readFields, text } from '../base/requests/fields.ts';
import {
  backupCodesLeft,
  confirmAuthenticator,
  hasAuthenticator,
  removeAuthenticator,
  startAuthenticator,
  takeCode,
} from './authenticator.ts';
import { addPasskey, askForPasskey, checkPasskey, offerPasskey, passkeysOf, removePasskey } from './passkeys.ts';

const REMOVING = 'remove';

const settingsOf = (platform: Platform, person: string): SecuritySettings => ({
  authenticator: hasAuthenticator(platform, person),
  backupCodesLeft: backupCodesLeft(platform, person),
  biometrics: passkeysOf(platform, person).map(({ id, label, created_at }) => ({ id, label, createdAt: created_at })),
});

export const securitySettings: Subsystem = {
  name: 'security-settings',
  tables: [],
  routes(app, platform) {
    app.get('/auth/security', (asked) => asked.json(settingsOf(platform, asked.get('person').id)));

    app.post('/auth/security/authenticator/start', async (asked) => {
      const { secret, address } = startAuthenticator(platform, asked.get('person'));
      const picture = await QRCode.toString(address, { type: 'svg', margin: 2 });
      return asked.json({ secret, qr: `data:image/svg+xml;base64,${Buffer.from(picture).toString('base64')}` });
    });

    app.post('/auth/security/authenticator/confirm', async (asked) => {
      const person = asked.get('person');
      const { code } = await readFields(asked, { code: text });
      return asked.json({ backupCodes: confirmAuthenticator(asked, platform, person.id, code) });
    });

    app.post('/auth/security/authenticator/remove', async (asked) => {
      const person = asked.get('person');
      const { code } = await readFields(asked, { code: text });
      if (hasAuthenticator(platform, person.id)) {
        takeCode(asked, platform, person.id, code);
        removeAuthenticator(platform, person.id);
      }
      return asked.json(settingsOf(platform, person.id));
    });

    app.post('/auth/security/biometric/options', async (asked) => asked.json(await offerPasskey(asked, platform, asked.get('person'))));

    app.post('/auth/security/biometric', async (asked) => {
      const person = asked.get('person');
      const { token, credential, label } = await readFields(asked, { token: text, credential: anything, label: text });
      await addPasskey(asked, platform, person, { token, credential, label: (label || 'This device').slice(0, 40) });
      return asked.json(settingsOf(platform, person.id));
    });

    app.post('/auth/security/biometric/remove/options', async (asked) =>
      asked.json(await askForPasskey(asked, platform, asked.get('person').id, REMOVING)),
    );

    app.post('/auth/security/biometric/remove', async (asked) => {
      const { id: person } = asked.get('person');
      const { id, token, credential } = await readFields(asked, { id: text, token: text, credential: anything });
      await removePasskey(platform, person, id, async () => {
        if (!token) refuse(403, 'This is your last second step. Confirm with Face ID or fingerprint that it is to go.');
        await checkPasskey(asked, platform, person, REMOVING, { token, credential });
      });
      return asked.json(settingsOf(platform, person));
    });
  },
};
