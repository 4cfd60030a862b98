import { expect, test } from 'vitest';
import { searchOutcome } from './assistant.ts';
import { leftOut, lostInMerge, withStoredEntries } from './card-room.ts';
import { normalizeContact, type StoredContact } from './contact.ts';
import { parseCsvContacts } from './csv-reading.ts';
import { vcardFileName } from './forwarding.ts';
import { analyzeContactImport, importSummary } from './import-analysis.ts';
import { fileText } from './import-input.ts';
import { parseVcards } from './vcard-reading.ts';
import { vcardFile } from './vcard-writing.ts';

const read = (...lines: string[]) => normalizeContact([...parseVcards(['BEGIN:VCARD', ...lines, 'END:VCARD'].join('\r\n'))][0]);
const table = (text: string) => [...parseCsvContacts(text)].map((entry) => normalizeContact(entry));

test('what is written as a vCard comes back whole', () => {
  const ann = normalizeContact({
    firstName: 'Ann',
    lastName: 'Lee',
    organization: 'Lee, Sons & Co',
    emails: [{ label: 'work', value: 'ann@firm.example' }],
    phones: [{ label: 'main', value: '+43 1 234567' }],
    street: 'Ring 1; Stair 2',
    city: 'Wien',
    postalCode: '1010',
    country: 'Austria',
    birthday: '--04-12',
    notes: 'a\nb \\n',
  });
  const file = vcardFile([ann, normalizeContact({ phones: ['123'] })]);
  expect(file.split('\r\n').slice(0, 11)).toEqual([
    'BEGIN:VCARD',
    'VERSION:3.0',
    'N:Lee;Ann;;;',
    'FN:Ann Lee',
    'ORG:Lee\\, Sons & Co',
    'EMAIL;TYPE=INTERNET,WORK:ann@firm.example',
    'TEL;TYPE=WORK,VOICE:+43 1 234567',
    'ADR;TYPE=HOME:;;Ring 1\\; Stair 2;Wien;;1010;Austria',
    'BDAY:--04-12',
    'NOTE:a\\nb \\\\n',
    'END:VCARD',
  ]);
  expect(file.endsWith('END:VCARD')).toBe(true);
  const [back, nameless] = [...parseVcards(file)].map((entry) => normalizeContact(entry));
  expect(back).toEqual({ ...ann, phones: [{ label: 'work', value: '+43 1 234567' }], businessPhone: '+43 1 234567' });
  expect(nameless).toMatchObject({ name: 'Contact', mobilePhone: '123' });
});

test.each([
  [
    'version 2.1 with quoted signs over several lines',
    [
      'VERSION:2.1',
      'N;CHARSET=ISO-8859-1;ENCODING=QUOTED-PRINTABLE:M=FCller;J=F6rg',
      'FN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:J=C3=B6rg =',
      ' M=C3=BCller',
      'ADR;WORK;ENCODING=QUOTED-PRINTABLE:;;Ring 1=0D=0ATop 3;Graz;;8010;',
      'PHOTO;ENCODING=BASE64;JPEG:/9j/4AAQ',
      ' SkZJRgABAQEAYABgAAD=',
      '',
      'TEL;CELL;VOICE:+43 660 1',
    ],
    { name: 'Jörg  Müller', firstName: 'Jörg', lastName: 'Müller', street: 'Ring 1, Top 3', city: 'Graz', mobilePhone: '+43 660 1' },
  ],
  [
    'folded lines and grouped properties',
    [
      'FN:Ann Lee',
      'ORG:Firm;Sales;',
      'item1.EMAIL;type=INTERNET;type=pref:ann@',
      '  firm.example'.slice(1),
      'item1.X-ABLabel:_$!<Other>!$_',
      'EMAIL:second@firm.example',
      'item2.TEL;type=WORK;type=FAX:999',
      'TEL;type=WORK:111',
      'TEL;type=CELL:222',
      'TEL:333',
      'BDAY;X-APPLE-OMIT-YEAR=1604:1604-04-12',
    ],
    {
      organization: 'Firm',
      department: 'Sales',
      email: 'ann@firm.example',
      secondaryEmail: 'second@firm.example',
      mobilePhone: '222',
      businessPhone: '111',
      phones: [{ value: '222' }, { value: '111' }, { value: '999' }, { value: '333' }],
      birthday: '--04-12',
    },
  ],
  [
    'version 4.0 with links for numbers',
    [
      'VERSION:4.0',
      'FN:Bo',
      'TEL;VALUE=uri;TYPE="voice,home":tel:+43-1-5',
      'ADR;LABEL="Ring 1: left":;;Ring 1;Wien;;1010;Austria',
      'BDAY:19850412',
      'EMAIL;PREF=1:bo@x.example',
    ],
    { homePhone: '+43-1-5', mobilePhone: '+43-1-5', street: 'Ring 1', birthday: '1985-04-12', email: 'bo@x.example' },
  ],
  [
    'an address is taken that is marked as one of the internet',
    ['EMAIL;X400:odd@x.example', 'EMAIL;INTERNET:a@x.example'],
    { email: 'a@x.example' },
  ],
  ['a single number of a firm counts as both', ['TEL;TYPE=WORK:5'], { mobilePhone: '5', businessPhone: '5' }],
])('%s', (_, lines, expected) => expect(read(...lines)).toMatchObject(expected));

test.each([
  ['PHOTO;ENCODING=b;TYPE=JPEG:/9j/4A\r\n AQ==', '/9j/4AAQ=='],
  ['PHOTO:data:image/jpeg;base64,/9j/', '/9j/'],
  ['PHOTO;VALUE=uri:data:image/png;base64\\,iVBO', 'iVBO'],
  // Whoever wrote the card would learn who imports it, and when.
  ['PHOTO;VALUE=uri:https://x.example/ann.jpg', undefined],
])('of %j the photograph is %j', (line, photo) => {
  expect([...parseVcards(`BEGIN:VCARD\r\nFN:Ann\r\n${line}\r\nEND:VCARD`)]).toMatchObject([{ name: 'Ann', photo }]);
});

test('a card without its end is read, and old files in the signs of their device', () => {
  expect([...parseVcards('BEGIN:VCARD\nFN:A\nBEGIN:VCARD\nFN:B')].map(({ name }) => name)).toEqual(['A', 'B']);
  expect(fileText(Uint8Array.of(0x4a, 0xf6, 0x72, 0x67))).toBe('Jörg');
  expect(fileText(Uint8Array.of(0x8e, 0x52, 0x93, 0x63), 'ja-JP')).toBe('山田');
  expect(fileText(Uint8Array.of(0xff, 0xfe, 0x4a, 0))).toBe('J');
});

test.each(['\n ', '\r\n ', '\r\n\t'])('a line that is folded by %j within a letter keeps it, and all others', (fold) => {
  const file = ['FN:Zoë K', [0xc3], fold, [0xb6], 'hler'].flatMap((part) =>
    typeof part === 'string' ? [...new TextEncoder().encode(part)] : part,
  );
  expect(fileText(Uint8Array.from(file), 'ja-JP')).toBe('FN:Zoë Köhler');
});

test.each([
  [
    'semicolons, quotes and line breaks in a field',
    '\uFEFFFirst Name;Last Name;Notes;E-mail Address;E-mail 2 Address\r\nAnn;Lee;"a; ""b""\nc";ann@x.example;two@x.example\r\n ; ;;;\r\n',
    [{ name: 'Ann Lee', notes: 'a; "b"\nc', email: 'ann@x.example', secondaryEmail: 'two@x.example' }],
  ],
  ['tabs', 'Name\tPhone 1 - Value\nBo, the first\t1 ::: 2', [{ name: 'Bo, the first', phones: [{ value: '1' }, { value: '2' }] }]],
  [
    'a column beside each value that says what it is',
    'Name,E-mail 1 - Label,E-mail 1 - Value,E-mail 2 - Label,E-mail 2 - Value,Phone 1 - Label,Phone 1 - Value,Phone 2 - Type,Phone 2 - Value\nEva,* Work,eva@firm.example,Privat,eva@x.example,Work,01 555,Mobil,0664 777',
    [
      {
        emails: [
          { label: 'work', value: 'eva@firm.example' },
          { label: 'home', value: 'eva@x.example' },
        ],
        phones: [
          { label: 'work', value: '01 555' },
          { label: 'mobile', value: '0664 777' },
        ],
      },
    ],
  ],
  [
    'a birthday in three columns',
    'First Name,Birth Year,Birth Month,Birth Day\nEva,1988,3,14\nBo,,4,1',
    [{ birthday: '1988-03-14' }, { birthday: '--04-01' }],
  ],
  [
    'birthdays whose month comes first, as a day after the 12th shows',
    'First Name,Birthday\nEva,3/4/1988\nBo,5/17/1980\nCy,0/0/00\nDi,1990-02-03',
    [{ birthday: '1988-03-04' }, { birthday: '1980-05-17' }, { birthday: '' }, { birthday: '1990-02-03' }],
  ],
  [
    'birthdays whose day comes first',
    'First Name,Birthday\nEva,3/4/1988\nBo,17/05/1980\nCy,3.4.1988',
    [{ birthday: '1988-04-03' }, { birthday: '1980-05-17' }, { birthday: '1988-04-03' }],
  ],
  ['a birthday that can be read in two ways', 'First Name,Birthday\nEva,3/4/1988', [{ birthday: '3/4/1988' }]],
  ['a firm without a person', 'First Name,Organization Name,Phone 1 - Value\n,Huber,01 555', [{ name: 'Huber', organization: 'Huber' }]],
  ['the same in German', 'Vorname;Nachname;Geburtsjahr;Geburtsmonat;Geburtstag\nEva;Stein;1988;3;14', [{ birthday: '1988-03-14' }]],
  ['the next column that has something', 'E-mail 1 - Value,Email,Name\n,a@x.example,', [{ name: 'Contact', email: 'a@x.example' }]],
  ['rows with nothing to reach somebody by', 'Name,Email\n,\nContact,\nBo,\n', [{ name: 'Bo' }]],
  ['a header alone', 'Name,Email', []],
  [
    'German names of the fields',
    'Anrede;Vorname;Nachname;Firma;Straße geschäftlich;Postleitzahl geschäftlich;Ort geschäftlich;Telefon geschäftlich;Fax geschäftlich;Mobiltelefon;E-Mail-Adresse;E-Mail-Typ;Geburtstag;Notizen\nFrau;Eva;Stein;Stein GmbH;Ring 1;1010;Wien;01 555;01 556;0664 777;eva@stein.example;SMTP;14.3.1988;Segelt',
    [
      {
        name: 'Eva Stein',
        organization: 'Stein GmbH',
        street: 'Ring 1',
        city: 'Wien',
        postalCode: '1010',
        email: 'eva@stein.example',
        phones: [
          { label: 'work', value: '01 555' },
          { label: 'mobile', value: '0664 777' },
        ],
        birthday: '1988-03-14',
        notes: 'Segelt',
      },
    ],
  ],
  ['a family name beside "Vorname"', 'Name;Vorname;Telefon\nHuber;Max;0664 123', [{ name: 'Max Huber', lastName: 'Huber' }]],
  ['French', 'Nom;Prénom;Adresse de messagerie\nDupont;Léa;lea@x.example', [{ name: 'Léa Dupont', email: 'lea@x.example' }]],
  ['Italian', 'Cognome;Nome;Cellulare\nRossi;Ugo;333 1234', [{ name: 'Ugo Rossi', mobilePhone: '333 1234' }]],
  ['Spanish', 'Nombre;Apellidos;Correo electrónico\nAna;Gil;ana@x.example', [{ name: 'Ana Gil', email: 'ana@x.example' }]],
])('a table: %s', (_, text, expected) => expect(table(text)).toMatchObject(expected));

test('each entry is counted once, and odd ones are told besides', () => {
  const stored: StoredContact = { ...normalizeContact({ name: 'Ann', emails: ['ann@x.example'] }), id: '1' };
  const raw = [
    { name: 'Ann L', email: 'ANN@x.example' },
    { name: 'Bo', tel: '5', notes: 'JavaScript:alert(1)' },
    { name: 'BO', tel: '5' },
    { name: 'Bo senior', tel: '5' },
    { name: 'No way' },
    { name: 'Tabs\tand\nlines, 1 < 2 > 0', tel: '6' },
    { name: 'Marked', tel: '7', address: [{ city: '<b\n>' }] },
    { name: 'Ringing \u0007', tel: '8' },
  ];
  const work = analyzeContactImport(raw, [stored]);
  let step = work.next();
  while (!step.done) step = work.next();
  const analysis = step.value;
  expect(importSummary(analysis, raw.length)).toBe(
    'Reviewing 8 contacts: 5 new, 1 already in your contacts, 1 repeated within this import, 1 unusable.',
  );
  expect(analysis.unsafe.map(({ name }) => name)).toEqual(['Bo', 'Marked', 'Ringing \u0007']);
});

test('what has no place on a card is told before it is saved, or before the other card is deleted', () => {
  const phones = (from: number, count: number) => Array.from({ length: count }, (_, index) => String(from + index));
  const stored = normalizeContact({ emails: ['ann@x.example'], phones: phones(100, 6), notes: 'Old' });
  const input = { emails: ['ann@x.example'], phones: [...phones(100, 1), ...phones(200, 3)], notes: 'x'.repeat(501) };
  expect([leftOut(input), leftOut(input, stored)]).toEqual([['the end of the notes'], ['1 phone number', 'the end of the notes']]);
  expect(withStoredEntries(normalizeContact(input).phones, stored.phones).map(({ value }) => value)).toEqual([
    ...['100', '200', '201'],
    ...phones(101, 5),
  ]);
  expect(lostInMerge(stored, normalizeContact({ phones: phones(300, 3), notes: 'Met in May', city: 'Graz' }))).toEqual([
    '302',
    'Notes: Met in May',
  ]);
});

test.each([
  ["Ann O'Lee-Ört, Jr.", "Ann O'Lee-Ört Jr..vcf"],
  ['☎ / ☎', 'Contact.vcf'],
])('the card of %j is the file %j', (name, file) => expect(vcardFileName(name)).toBe(file));

test('the assistant is told as many people as he can remember, and opens nobody else', () => {
  const found = Array.from({ length: 8 }, (_, index) => ({ id: `c${index}`, name: `${'Long'.repeat(90)} ${index}`, email: 'a@x.example' }));
  const { ids, words } = searchOutcome('long', found);
  expect(ids).toEqual(['c0', 'c1', 'c2']);
  expect(words).toContain("[contactId: c2], and 5 more - ask to narrow the search if the right one isn't shown. Which one");
  expect(searchOutcome('x', [{ id: '1', name: 'Ann', organization: 'Firm' }]).words).toContain('"x": Ann (Firm) [contactId: 1]. Which');
});

test.each<[program: string, rows: string[], card: object]>([
  [
    'Google',
    ['First Name,Last Name,Organization Name,Organization Title,E-mail 1 - Value', 'Ann,Lee,Firm,Architect,ann@x.example'],
    { organization: 'Firm', jobTitle: 'Architect', email: 'ann@x.example' },
  ],
  [
    'Thunderbird',
    [
      'First Name,Last Name,Primary Email,Mobile Number,Home Address,Home Address 2,Home City,Home ZipCode,Home Country',
      'Ann,Lee,ann@x.example,0664 1234,Ring 1,,Wien,1010,Austria',
    ],
    { email: 'ann@x.example', mobilePhone: '0664 1234', street: 'Ring 1', city: 'Wien', postalCode: '1010', country: 'Austria' },
  ],
  [
    'Outlook',
    ['First Name,Last Name,Title,Job Title,E-mail Address', 'Ann,Lee,Mr.,,ann@x.example'],
    { jobTitle: '', email: 'ann@x.example' },
  ],
  [
    'LinkedIn',
    [
      'Notes:',
      '"When exporting, you may notice that some of the addresses, such as ""hidden"" ones, are missing."',
      '',
      'First Name,Last Name,URL,Email Address,Company,Position,Connected On',
      'Ann,Lee,https://x.example/ann,ann@x.example,Firm,Architect,02 Mar 2024',
    ],
    { email: 'ann@x.example', organization: 'Firm', jobTitle: 'Architect', notes: '' },
  ],
  ['a list of names', ['Name', 'Ann Lee'], {}],
])('contacts from %s come whole', (_, rows, card) => expect(table(rows.join('\r\n'))).toMatchObject([{ name: 'Ann Lee', ...card }]));
