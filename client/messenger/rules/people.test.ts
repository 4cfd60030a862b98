import { expect, test } from 'vitest';
import type { StoredContact } from '#contacts/rules/contact.ts';
import { chatEntriesOf, chatEntryMatches, chatPhone } from './entries.ts';
import { messageMarks } from './message-marks.ts';
import type { ChatMessage, DirectoryUser } from './records.ts';

const contact = (id: string, given: Partial<StoredContact> = {}) => ({ id, name: id, ...given }) as StoredContact;
const member = (id: string, address: string): DirectoryUser => ({ id, name: id.toUpperCase(), address });

test('everybody who can be written to stands in one list, and nobody twice', () => {
  const entries = chatEntriesOf({
    members: [member('p1', 'One@zunt.example'), member('p2', 'two@zunt.example'), member('shop', '')],
    former: [member('p4', '')],
    groups: [{ id: 'g', name: 'Tower', memberProfileIds: ['p1', 'p2', 'p3'] }],
    contacts: [
      contact('directory:p1', { nickname: 'Uno', email: 'private@one.example', mobilePhone: '+43 (660) 12-34 56' }),
      contact('c1', { nickname: 'Duo', email: 'TWO@zunt.example' }),
      contact('c2', { phones: [{ label: 'home', value: '0660 / 77 88' }] }),
      contact('c3', { email: 'Guest@elsewhere.example' }),
      contact('c4'),
    ],
    language: 'de-AT',
    faces: { 'member:p2': '/avatars/bun.svg', 'contact:c3': '/avatars/bob.svg' },
  });
  expect(entries.map(({ key, nickname, detail, phone, face }) => [key, nickname, detail, phone, face])).toEqual([
    ['direct:p1', 'Uno', 'One@zunt.example', '+43660123456', ''],
    ['direct:p2', 'Duo', 'two@zunt.example', '', '/avatars/bun.svg'],
    ['direct:shop', '', '', '', ''],
    ['group:g', '', '3 members', undefined, undefined],
    ['direct:p4', '', 'No longer here', undefined, undefined],
    ['contact:c2', '', '+436607788', '+436607788', ''],
    ['contact:c3', '', 'Guest@elsewhere.example', '', '/avatars/bob.svg'],
  ]);
  const found = (needle: string) => entries.filter((entry) => chatEntryMatches(entry, needle)).map(({ key }) => key);
  for (const needle of ['uno', '0660 123', '+43 660-12']) expect(found(needle)).toEqual(['direct:p1']);
  expect([found('0660'), found('00')]).toEqual([['direct:p1', 'contact:c2'], []]);
  expect(chatPhone({}, 'en')).toBe('');
});

test('marks tell what a reader could see change', () => {
  const messages = [
    { id: 'm1', reactions: { anna: '👍' } },
    { id: 'm2', editedAt: 'T' },
  ] as unknown as ChatMessage[];
  expect(messageMarks(messages)).toBe('m1👍,m2T');
});
