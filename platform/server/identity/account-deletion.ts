// Members delete their own account, with the mailboxes that nobody else reads.
import { inOneStep, run } from '../base/database.ts';
import { readFields, text } from '../base/fields.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { mailboxesOf, readers, removeMailbox } from '../mail/mailboxes.ts';
import { countGuess } from './guesses.ts';
import { storedPassword } from './member-passwords.ts';
import { isPassword } from './passwords.ts';

function deleteAccount(platform: Platform, person: string): void {
  const { database } = platform;
  const shared = new Set(readers(database).flatMap(({ mailbox, person: reader }) => (reader === person ? [] : mailbox)));
  try {
    inOneStep(database, () => {
      for (const { id } of mailboxesOf(platform, { id: person })) if (!shared.has(id)) removeMailbox(database, id);
      run(database, 'delete from people where id = ?', person);
    });
  } catch (failure) {
    if (!/FOREIGN KEY/i.test((failure as Error).message)) throw failure;
    refuse(409, 'You still have accounts at the bank or shares in safe keeping. Close them first.');
  }
}

export const accountDeletion: Subsystem = {
  name: 'account-deletion',
  tables: [],
  routes(app, platform) {
    // Whoever administers the others is taken out by another administrator.
    app.get('/api/account/deletion', (asked) => asked.json({ selfService: !asked.get('person').isAdmin, password: true }));

    app.post('/api/account/delete', async (asked) => {
      const person = asked.get('person');
      const { password } = await readFields(asked, { password: text });
      if (person.isAdmin) refuse(403, 'Another administrator can delete this account.');
      const right = countGuess(asked, platform, 'password', person.email.toLowerCase(), person.id);
      if (!(await isPassword(password, storedPassword(platform, person.id).password))) refuse(403, 'This is not your password.');
      right();
      deleteAccount(platform, person.id);
      return asked.json({});
    });
  },
};
