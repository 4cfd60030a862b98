// A person's own passwords: the one that they sign in with, chosen here or at the first sign-in, and those of their linked addresses.

import type { PasswordSettings } from '#identity/rules/settings.ts';
import { forGuests, refuseFromOthersPage } from '../base/people/access.ts';
import { justReplaced, type Person, requirePerson, sessionKind } from '../base/people/sessions.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { changeLinkedPassword, linkedAddresses } from '../mail/linked-addresses.ts';
import { memberBehind, ownMailboxes } from '../mail/mailboxes.ts';
import { signOutElsewhere } from './devices.ts';
import { countGuess } from './guesses.ts';
import { newPassword, savePassword, storedPassword, typedPassword } from './member-passwords.ts';
import { isPassword } from './passwords.ts';
import { passStage } from './sign-ins.ts';

/** Also that of their own mailbox. */
const signInAddresses = ({ database }: Platform, { id, email }: Person): string[] => [
  email,
  ...ownMailboxes(database, id).flatMap(({ address }) =>
    address.toLowerCase() !== email.toLowerCase() && memberBehind(database, address)?.id === id ? address : [],
  ),
];

const settingsOf = (platform: Platform, person: Person): PasswordSettings => ({
  signIn: { addresses: signInAddresses(platform, person) },
  linked: linkedAddresses(platform, person).map(({ id, email, is_in_house, is_active, needs_app_password }) => ({
    id,
    email,
    inHouse: is_in_house === 1,
    active: is_active === 1,
    requiresAppPassword: needs_app_password === 1,
  })),
});

export const passwordSettings: Subsystem = {
  name: 'password-settings',
  tables: [],
  routes(app, platform) {
    app.post('/auth/sign-in/change-password', forGuests, async (asked) => {
      const { token, ...typed } = await readFields(asked, { token: text, ...typedPassword });
      const answer = await passStage(asked, platform, 'change-password', { token, proof: typed.password }, async ({ person }) => {
        const password = newPassword(typed);
        const isGiven = await isPassword(password, storedPassword(platform, person).password);
        // Nothing waits between this look and the save, so that of two people with the given password only one chooses.
        if (storedPassword(platform, person).state !== 'starting')
          refuse(401, 'Your password was changed meanwhile. Please sign in again.');
        if (isGiven) refuse(400, 'Choose a password that the administrator does not know.');
        savePassword(platform, person, password, 'own');
      });
      return asked.json(answer);
    });

    app.get('/auth/passwords', (asked) => asked.json(settingsOf(platform, asked.get('person'))));

    // The answer can be lost, and with it the new session: then the old one asks once more.
    app.post('/auth/passwords/sign-in', forGuests, async (asked) => {
      const replaced = justReplaced(asked, platform, sessionKind(asked));
      const person = replaced ?? requirePerson(asked, platform);
      refuseFromOthersPage(asked, person);
      const { currentPassword, ...typed } = await readFields(asked, { currentPassword: text, ...typedPassword });
      const password = newPassword(typed);
      const right = countGuess(asked, platform, 'password', person.email.toLowerCase(), person.id);
      const before = storedPassword(platform, person.id);
      const isRight = (await isPassword(password, before.password)) || (!replaced && (await isPassword(currentPassword, before.password)));
      if (!isRight) refuse(403, 'The current password is not right.');
      right();
      savePassword(platform, person.id, password, 'own');
      signOutElsewhere(asked, platform, person.id);
      return asked.json(settingsOf(platform, person));
    });

    app.post('/auth/passwords/linked', async (asked) => {
      const person = asked.get('person');
      const { id, ...typed } = await readFields(asked, { id: text, ...typedPassword });
      changeLinkedPassword(platform, person, id, newPassword(typed, 1));
      return asked.json(settingsOf(platform, person));
    });
  },
};
