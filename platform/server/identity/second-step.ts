// The second step of a sign-in: a passkey on this device, a code, or a passkey on the person's phone.

import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { anything, readFields, text } from '../base/requests/fields.ts';
import { authenticatorTables, takeCode } from './authenticator.ts';
import { askForPasskey, checkPasskey, passkeyTables } from './passkeys.ts';
import { phoneRoutes, phoneTables } from './phone-step.ts';
import { passStage, waitingSignIn } from './sign-ins.ts';

const PURPOSE = 'sign-in';

export const secondStep: Subsystem = {
  name: 'second-step',
  tables: [passkeyTables + authenticatorTables + phoneTables],
  routes(app, platform) {
    app.post('/auth/sign-in/biometric/options', forGuests, async (asked) => {
      const { token } = await readFields(asked, { token: text });
      const { person } = waitingSignIn(asked, platform, token, 'second-step');
      return asked.json(await askForPasskey(asked, platform, person, PURPOSE));
    });

    app.post('/auth/sign-in/biometric', forGuests, async (asked) => {
      const { token, challengeToken, credential } = await readFields(asked, { token: text, challengeToken: text, credential: anything });
      const answer = await passStage(asked, platform, 'second-step', { token, proof: challengeToken }, ({ person }) =>
        checkPasskey(asked, platform, person, PURPOSE, { token: challengeToken, credential }),
      );
      return asked.json(answer);
    });

    app.post('/auth/sign-in/second-step', forGuests, async (asked) => {
      const { token, code } = await readFields(asked, { token: text, code: text });
      const answer = await passStage(asked, platform, 'second-step', { token, proof: code }, ({ person }) =>
        takeCode(asked, platform, person, code),
      );
      return asked.json(answer);
    });

    phoneRoutes(app, platform);
  },
};
