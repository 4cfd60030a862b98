// Members delete their own account, with the mailboxes that are theirs.
import { inOneStep, run } from '../base/data/database.ts';
import { openMatters, sayFarewell } from '../base/people/farewells.ts';
import { isAdministrator, type Person } from '../base/people/sessions.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { passOnHeldAddresses } from '../mail/company-addresses.ts';
import { organisationOfMailbox, ownMailboxes, readers, removeMailbox } from '../mail/mailboxes.ts';
import { countGuess } from './guesses.ts';
import { storedPassword } from './member-passwords.ts';
import { isPassword } from './passwords.ts';

/** Why somebody's account can't end now; empty when it can. */
function whyNot({ database }: Platform, { id }: Person): string {
  if (isAdministrator(database, id)) return 'Another administrator can delete this account.';
  const matters = openMatters(database, id);
  if (matters.length > 0) return `You still have ${new Intl.ListFormat('en-GB').format(matters)}.`;
  const readByOthers = new Set(readers(database).flatMap(({ mailbox, person }) => (person === id ? [] : mailbox)));
  const shared = ownMailboxes(database, id).find((mailbox) => readByOthers.has(mailbox.id) && organisationOfMailbox(database, mailbox.id));
  return shared ? `Others in your organisation read ${shared.address} too. An administrator has to delete this mailbox first.` : '';
}

function deleteAccount(platform: Platform, person: string): void {
  const { database } = platform;
  inOneStep(database, () => {
    for (const { id } of ownMailboxes(database, person)) removeMailbox(database, id);
    sayFarewell(database, person);
    run(database, 'delete from people where id = ?', person);
    passOnHeldAddresses(database);
  });
}

export const accountDeletion: Subsystem = {
  name: 'account-deletion',
  tables: [],
  routes(app, platform) {
    app.get('/api/account/deletion', (asked) =>
      asked.json({ selfService: !isAdministrator(platform.database, asked.get('person').id), password: true }),
    );

    app.post('/api/account/delete', async (asked) => {
      const person = asked.get('person');
      const { password } = await readFields(asked, { password: text });
      const problem = whyNot(platform, person);
      if (problem) refuse(isAdministrator(platform.database, person.id) ? 403 : 409, problem);
      const right = countGuess(asked, platform, 'password', person.email.toLowerCase(), person.id);
      if (!(await isPassword(password, storedPassword(platform, person.id).password))) refuse(403, 'This is not your password.');
      right();
      // Something may have come in while the password was looked at.
      const late = whyNot(platform, person);
      if (late) refuse(409, late);
      deleteAccount(platform, person.id);
      return asked.json({});
    });
  },
};
