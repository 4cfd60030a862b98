// The second step of a sign-in: a passkey on this device, a code, or a passkey on the person's phone.
import type { Subsystem } from '../base/platform.ts';
import { authenticatorTables, takeCode } from './authenticator.ts';
import { askForPasskey, checkPasskey, passkeyTables } from './passkeys.ts';
import { phoneRoutes, phoneTables } from './phone-step.ts';
import { passStage, waitingSignIn } from './sign-ins.ts';

const PURPOSE = 'sign-in';

export const secondStep: Subsystem = {
  name: 'second-step',
  tables: [passkeyTables + authenticatorTables + phoneTables],
  routes(app, platform) {
    app.post('/auth/sign-in/biometric/options', async (asked) => {
      const { token } = await asked.req.json<{ token?: unknown }>();
      const { person } = waitingSignIn(platform, token, 'second-step');
      return asked.json(await askForPasskey(asked, platform, person, PURPOSE));
    });

    app.post('/auth/sign-in/biometric', async (asked) => {
      const { token, challengeToken, credential } = await asked.req.json<{
        token?: unknown;
        challengeToken?: unknown;
        credential?: unknown;
      }>();
      const answer = await passStage(asked, platform, 'second-step', { token, proof: String(challengeToken) }, ({ person }) =>
        checkPasskey(asked, platform, person, PURPOSE, { token: challengeToken, credential }),
      );
      return asked.json(answer);
    });

    app.post('/auth/sign-in/second-step', async (asked) => {
      const { token, code } = await asked.req.json<{ token?: unknown; code?: unknown }>();
      const answer = await passStage(asked, platform, 'second-step', { token, proof: String(code) }, ({ person }) =>
        takeCode(asked, platform, person, code),
      );
      return asked.json(answer);
    });

    phoneRoutes(app, platform);
  },
};
