// Addresses that a mailbox can also send from: of other providers, whose passwords are kept locked, and of the own house.
import { row, rows, run } from '../base/database.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { lock } from '../base/secrets.ts';
import type { Person } from '../base/sessions.ts';

export interface LinkedAddress {
  id: string;
  mailbox: string;
  email: string;
  is_active: number;
  is_in_house: number;
  needs_app_password: number;
}

const OF_PERSON =
  'select linked_addresses.* from linked_addresses join mailbox_people on linked_addresses.mailbox = mailbox_people.mailbox where person = ?';

export const linkedAddresses = (platform: Platform, { id }: Person): LinkedAddress[] =>
  rows(platform.database, `${OF_PERSON} order by linked_addresses.rowid`, id);

/** No provider can be reached from here; in its place, every password but "wrong" opens a linked address. */
const opensAtProvider = (password: string): boolean => password !== 'wrong';

export function changeLinkedPassword(platform: Platform, person: Person, id: string, password: string): void {
  const address = row<LinkedAddress>(platform.database, `${OF_PERSON} and linked_addresses.id = ?`, person.id, id);
  if (!address) refuse(404, 'This address is no longer linked.');
  if (address.is_in_house) refuse(400, 'This address opens with your sign-in.');
  if (!opensAtProvider(password)) refuse(400, `${address.email} does not open with this password.`);
  run(platform.database, 'update linked_addresses set password = ? where id = ?', lock(platform, password), id);
}

const EXAMPLES = [
  { email: 'anna.berg@post.example', active: 1, inHouse: 0, appPassword: 1 },
  { email: 'berg@studio.example', active: 0, inHouse: 0, appPassword: 0 },
  { email: 'press@zunt.example', active: 1, inHouse: 1, appPassword: 0 },
];

export const linkedMail: Subsystem = {
  name: 'linked-addresses',
  tables: [
    `create table linked_addresses (id text primary key, mailbox text not null references mailboxes on delete cascade, email text not null collate nocase, is_active integer not null default 1,
       is_in_house integer not null default 0, needs_app_password integer not null default 0, password text not null default '', unique (mailbox, email));`,
  ],
  routes() {},
  seed(platform) {
    EXAMPLES.forEach(({ email, active, inHouse, appPassword }, index) => {
      run(
        platform.database,
        'insert into linked_addresses (id, mailbox, email, is_active, is_in_house, needs_app_password) values (?, ?, ?, ?, ?, ?)',
        `linked${index + 1}`,
        'member',
        email,
        active,
        inHouse,
        appPassword,
      );
    });
  },
};
