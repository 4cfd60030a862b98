import { expect, test } from 'vitest';
import { rows } from '../base/database.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { testPlatform } from '../platform.fixture.ts';
import { profileTables } from './config.ts';

const { database } = testPlatform().platform;

test('each mailbox of an older folder gets its owner, or none', () => {
  // As a folder was that knew readers alone.
  database.exec(`alter table provisioned_profiles add column owner text references people on delete set null;
    insert into people (id, name, email, password, has_chosen) values ('lena', '', 'lena@zunt.example', '', 1), ('team', '', 'team@zunt.example', '', 0)`);
  const stored: [id: string, readers: string[], profile: string | null, owner: string | null, isTeam: boolean][] = [
    ['Lena', ['second', 'lena'], 'second', 'lena', false],
    ['Team', ['second', 'team'], null, 'team', true],
    ['given', ['second', 'third'], 'third', 'third', true],
    ['unowned', ['second'], '', null, false],
    ['alone', ['second'], null, 'second', false],
    ['shared', ['second', 'third'], null, null, true],
  ];
  for (const [id, readers, profile] of stored) {
    database.exec(`insert into mailboxes (id, address, display_name, domain) values ('${id}', '${id}@zunt.example', '', '');
      ${readers.map((person) => `insert into mailbox_people values ('${id}', '${person}');`).join('')}
      ${profile === null ? '' : `insert into provisioned_profiles (mailbox, owner, record) values ('${id}', nullif('${profile}', ''), '{}');`}`);
  }
  database.exec(profileTables[1]!);
  const owners = new Map(
    rows<{ id: string; owner: string; is_team: number }>(database, 'select * from mailboxes').map(({ id, owner, is_team }) => [
      id,
      [owner, is_team === 1],
    ]),
  );
  for (const [id, , , owner, isTeam] of stored) expect([id, owners.get(id)]).toEqual([id, [owner, isTeam]]);
  for (const [address, person] of [
    ['LENA@zunt.example ', 'lena'],
    ['given@zunt.example', 'third'],
    ['shared@zunt.example', undefined],
    ['', undefined],
  ])
    expect([address, memberBehind(database, address!)?.id]).toEqual([address, person]);
});
