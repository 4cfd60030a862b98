// Somebody who signed up and has no mailbox yet makes their own.
import { randomUUID } from 'node:crypto';
import { LONGEST, normalizeContact } from '#contacts/rules/contact.ts';
import { mailboxContactId } from '#contacts/rules/contact-list.ts';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { joinPhone } from '#contacts/rules/phone-numbers.ts';
import type { AliasAvailability, OwnMailbox, RegistrationSetup } from '#contacts/rules/provisioning.ts';
import { inOneStep } from '../base/data/database.ts';
import { requireFreeName } from '../base/people/house-names.ts';
import { sayNewcomer } from '../base/people/newcomers.ts';
import { renamePerson } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, textUpTo } from '../base/requests/fields.ts';
import { keepCard } from '../contacts/store.ts';
import { countGuess } from '../identity/guesses.ts';
import { newPassword, savePassword, storedPassword, typedPassword } from '../identity/member-passwords.ts';
import { isPassword } from '../identity/passwords.ts';
import { addMailbox, closedTo, ownMailbox } from '../mail/mailboxes.ts';
import { addressProblem } from './new-address.ts';

/** The platform's own divisions take nobody who registers by themselves. */
const OWN_DIVISIONS = ['corp', 'corplegal'];

export const registration: Subsystem = {
  name: 'registration',
  tables: [],
  routes(app, platform) {
    const addressOf = (alias: string): string => `${alias.trim().toLowerCase()}@${platform.settings.memberDomain}`;

    app.get('/api/zuvedizuz/setup', (asked) => {
      const { name, email } = asked.get('person');
      return asked.json({ name, email, domain: platform.settings.memberDomain } satisfies RegistrationSetup);
    });

    app.post('/api/zuvedizuz/alias', async (asked) => {
      const address = addressOf((await readFields(asked, { alias: textUpTo(320) })).alias);
      const reason = addressProblem(platform, address, { person: asked.get('person').id });
      return asked.json({ available: !reason, address, reason } satisfies AliasAvailability);
    });

    app.post('/api/zuvedizuz/activate', async (asked) => {
      const { alias, businessDescription, phonePrefix, phone, ...typed } = await readFields(asked, {
        firstName: textUpTo(LONGEST.firstName),
        lastName: textUpTo(LONGEST.lastName),
        street: textUpTo(LONGEST.street),
        postalCode: textUpTo(LONGEST.postalCode),
        city: textUpTo(LONGEST.city),
        country: textUpTo(LONGEST.country),
        phonePrefix: textUpTo(8),
        phone: textUpTo(60),
        businessDescription: textUpTo(LONGEST.notes),
        divisionCategory: textUpTo(LONGEST.divisionCategory),
        alias: textUpTo(320),
        ...typedPassword,
      });
      const person = asked.get('person');
      const address = addressOf(alias);
      const own = ownMailbox(platform.database, person.id);
      // The answer to the first request may have been lost on its way.
      if (own?.address === address) {
        // Whoever typed another one since would not get in with it.
        const right = countGuess(asked, platform, 'password', person.email.toLowerCase(), person.id);
        if (!(await isPassword(typed.password, storedPassword(platform, person.id).password)))
          refuse(409, 'Your mailbox is active already, with the password that you chose first.', { field: 'password' });
        right();
        return asked.json({ profileId: own.id } satisfies OwnMailbox);
      }
      if (own) refuse(409, `You have a mailbox already: ${own.address}`);
      const closed = closedTo(platform, person.id);
      if (closed) refuse(403, closed);
      if (!typed.firstName.trim()) refuse(400, 'Enter your first name.', { field: 'firstName' });
      if (!typed.divisionCategory || OWN_DIVISIONS.includes(typed.divisionCategory))
        refuse(400, 'Select the DIVISION your project belongs to.', { field: 'divisionCategory' });
      const problem = addressProblem(platform, address, { person: person.id });
      if (problem) refuse(409, problem, { field: 'alias' });
      const password = newPassword(typed);

      const { password: _, passwordRepeat: __, ...about } = typed;
      const country = ZUVEDIZUZ_COUNTRIES.find(({ dial }) => dial === phonePrefix)?.code ?? '';
      const number = phone.trim() && joinPhone(country, phone.trim());
      const card = normalizeContact({
        ...about,
        notes: businessDescription,
        emails: [
          { label: 'work', value: address },
          { label: 'home', value: person.email },
        ],
        phones: number ? [{ label: 'mobile', value: number }] : [],
      });
      if (card.name !== person.name) requireFreeName(card.name, 'firstName');
      const profileId = randomUUID();
      inOneStep(platform.database, () => {
        addMailbox(platform, { id: profileId, address, name: card.name, owner: person.id });
        sayNewcomer(platform.database, { id: person.id, email: address });
        savePassword(platform, person.id, password, 'own');
        renamePerson(platform.database, person.id, card.name);
        keepCard(platform, profileId, mailboxContactId(profileId), card);
      });
      return asked.json({ profileId } satisfies OwnMailbox);
    });
  },
};
