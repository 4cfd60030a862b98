import { expect, test } from 'vitest';
import { lastDayOf, readBirthday, writeBirthday } from './birthday.ts';
import { normalizeContact, type StoredContact } from './contact.ts';
import { contactFinder, duplicateFinder, matchContacts } from './contact-list.ts';
import { type ContactFields, editedContact, shownNames, typedFields, writtenOver } from './edited-contact.ts';
import { messengerLink, phoneWays } from './reach.ts';

const stored = (id: string, record: object): StoredContact => ({ ...normalizeContact(record), id });

test.each([
  ['1980-02-30', { day: '30', month: '02', year: '1980' }],
  ['19800203T00', { day: '03', month: '02', year: '1980' }],
  ['--0203', { day: '03', month: '02', year: '' }],
  ['3.2.1980', { day: '', month: '', year: '' }],
])('the birthday %s', (text, parts) => expect(readBirthday(text)).toEqual(parts));

test('a birthday may leave out the year, and a month ends where it ends', () => {
  expect(writeBirthday({ day: '29', month: '02', year: '' })).toBe('--02-29');
  expect(writeBirthday({ day: '', month: '02', year: '1980' })).toBe('');
  const months: [string, string][] = [
    ['02', ''],
    ['02', '1981'],
    ['04', '1981'],
    ['', '1981'],
  ];
  expect(months.map(([month, year]) => lastDayOf({ month, year }))).toEqual([29, 28, 30, 31]);
});

test('a number has ways once it can be whole', () => {
  expect(phoneWays('0043 1 234')).toEqual({ whatsapp: 'https://wa.me/431234', sms: 'sms:+431234', call: 'tel:+431234' });
  expect([phoneWays('12345'), phoneWays('0012345')]).toEqual([undefined, undefined]);
});

test.each([
  ['whatsapp', '0043 664 1234', 'https://wa.me/436641234'],
  ['whatsapp', 'ann', ''],
  ['signal', '+43 664 1234', 'https://signal.me/#p/+436641234'],
  ['telegram', '@abcd', ''],
  ['telegram', '@abcde', 'https://t.me/abcde'],
  ['imessage', 'ann@x.example', 'sms:ann@x.example'],
  ['botim', 'HTTPS://b.example/ann', 'https://b.example/ann'],
  ['other', 'javascript:alert(1)', ''],
])('the %s handle %s leads to "%s"', (service, handle, link) => expect(messengerLink(service, handle)).toBe(link));

test('a save keeps what the form does not show, and brings nothing back that was deleted', () => {
  const kept = { ...stored('c1', { name: 'Kanzlei Huber', email: 'office@x.example', mobilePhone: '1' }), marketingOptIn: true };
  const form = Object.fromEntries(Object.entries(kept).filter(([field]) => !/^(name|.*[eE]mail|.*Phone)$/.test(field)));
  const sent = editedContact(kept, { ...(form as unknown as ContactFields), emails: [], phones: [], notes: 'New' });
  expect(normalizeContact(sent, { allowConsent: true })).toMatchObject({
    name: 'Kanzlei Huber',
    marketingOptIn: true,
    notes: 'New',
    email: '',
    phones: [],
  });
});

test('a title outlasts a note, and a whole name is shown in its two halves', () => {
  const eva = stored('c1', { name: 'Dr. Eva Stein', firstName: 'Eva', lastName: 'Stein' });
  expect(editedContact(eva, { notes: 'New' }).name).toBe('Dr. Eva Stein');
  expect(editedContact(eva, { firstName: 'Eva', lastName: 'Gruber' }).name).toBe('Eva Gruber');
  expect(['Eva Maria Stein', 'Stein, Eva', 'Madonna'].map((name) => Object.values(shownNames({ name })))).toEqual([
    ['Eva Maria', 'Stein'],
    ['Eva', 'Stein'],
    ['Madonna', ''],
  ]);
  const form = { firstName: 'Eva', lastName: 'Stein', notes: '' } as ContactFields;
  expect(typedFields(form, { ...form, firstName: 'Ewa' })).toEqual({ firstName: 'Ewa', lastName: 'Stein' });
});

test('a card of a firm alone is called like the firm', () => {
  const firm = stored('c1', editedContact(undefined, { organization: 'Huber' }));
  const self = stored('c2', { name: 'Eva Stein', firstName: 'Eva', lastName: 'Stein', organization: 'Eva Stein' });
  const names = [firm, self].map((card) => editedContact(card, { organization: 'Huber & Co' }).name);
  expect([firm.name, ...names, editedContact(firm, { organization: '' }).name]).toEqual(['Huber', 'Huber & Co', 'Eva Stein', 'Huber']);
});

test('what an old tab kept goes against what it was typed over', () => {
  const before = stored('c1', { name: 'Eva Stein', phones: [{ label: 'mobile', value: '1' }], city: 'Graz' });
  const typed = { phones: [{ label: 'mobile', value: '2' }], notes: 'New' } as Partial<ContactFields>;
  const begun = writtenOver(before, {}, typed);
  expect(begun).toEqual({ phones: before.phones, notes: '' });
  const since = stored('c1', { name: 'Eva Gruber', phones: [{ label: 'mobile', value: '3' }], city: 'Wien', notes: 'Old' });
  expect(writtenOver(since, begun, typed)).toEqual(begun);
  expect(writtenOver(since, begun, { notes: 'New', city: 'Linz' })).toEqual({ notes: '', city: 'Wien' });
  expect(writtenOver(since, {}, { firstName: 'Ewa', lastName: 'Stein' })).toMatchObject({ name: 'Eva Gruber' });
});

test('a list is searched over its fields together and keeps its order', () => {
  const list = [stored('1', { name: 'Jo Berg', organization: 'Nordlicht' }), stored('2', { name: 'Ann Lee', nickname: 'Bergziege' })];
  const find = contactFinder(list);
  expect(find(' BERG nord ').map(({ id }) => id)).toEqual(['1']);
  expect(find('berg').map(({ id }) => id)).toEqual(['1', '2']);
  expect(find('')).toBe(list);
  expect(matchContacts(list, 'berg nord')).toEqual([]);
});

test('a picker offers eight contacts at most, found in any of four fields, and before them whoever has the very name', () => {
  const book = Array.from({ length: 12 }, (_, index) => stored(String(index), { name: '', organization: index % 2 ? 'Acme Ltd' : '' }));
  book.push(stored('firm', { name: 'Acme Ltd' }));
  const found = (typed: string) => matchContacts(book, typed).map(({ id }) => id);
  expect(found(' ')).toEqual(['0', '1', '2', '3', '4', '5', '6', '7']);
  expect(found('ACME')).toEqual(['1', '3', '5', '7', '9', '11', 'firm']);
  expect(found('acme ltd')).toEqual(['firm', '1', '3', '5', '7', '9', '11']);
});

test("somebody's other cards are found, but no member's mailbox", () => {
  const card = { email: 'ann@x.example' };
  const list = [stored('1', card), stored('2', { ...card, name: 'Ann' }), stored('directory:ann', card), stored('3', { name: 'Ann' })];
  const doubles = duplicateFinder(list);
  expect(list.map((contact) => doubles(contact).map(({ id }) => id))).toEqual([['2'], ['1'], [], []]);
});
