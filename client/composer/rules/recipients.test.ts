import { expect, test } from 'vitest';
import { confirmedRecipients, copyCount, listedRecipients, readRecipients, withRecipient } from './recipients.ts';
import { entryTaken, matchedPart, namedAmong, queryOf, suggestionsFor } from './suggestions.ts';

const many = Array.from({ length: 27 }, (_, index) => `p${index}@x.example`);

test.each([
  ['Anna <ANNA@Example.org>; bob, c@d.example, c@d.example', ['anna@example.org', 'c@d.example'], 'bob'],
  ['Berg, Anna <a@b.example>\nx@y', ['a@b.example'], 'Berg; x@y'],
  ['"Weber, Jonas" <jonas@x.example>, "Berg; Anna" <a@b.example>', ['jonas@x.example', 'a@b.example'], ''],
  ['"Open <a@b.example>, c@d.example', ['a@b.example', 'c@d.example'], ''],
  ['a@b.example  c@d.example', ['a@b.example', 'c@d.example'], ''],
  ['Anna <a@b.example> Carl Berg <c@d.example> e@f.example', ['a@b.example', 'c@d.example', 'e@f.example'], ''],
  [many.join('; '), many.slice(0, 25), '', many.slice(25)],
  ['', [], ''],
])('%j', (text, chips, typed, others: string[] = []) => expect(readRecipients(text)).toEqual({ chips, typed, others }));

test.each([
  ['Team\ta@x.example, b@x.example\tc@x.example\r\nBerg\t', 'a@x.example, b@x.example; c@x.example; Berg'],
  ['a@x.example\r\nEva Berg\r\nLawyer\r\ne@x.example\r\nJo', 'a@x.example; Eva Berg Lawyer e@x.example; Jo'],
  ['Jo <j@x.example>, Eva Berg\r\n <e@x.example>', 'Jo <j@x.example>, Eva Berg <e@x.example>'],
])('of a pasted list %j nobody is left out, and nobody comes in by the name over an address', (text, listed) =>
  expect(listedRecipients(text)).toBe(listed),
);

test('what is typed is confirmed as a whole or not at all', () => {
  expect(confirmedRecipients(['a@b.example'], 'Carl <C@d.example>; a@b.example', true)).toEqual(['a@b.example', 'c@d.example']);
  expect(() => confirmedRecipients([], 'a@b.example; Bob', true)).toThrow('Invalid recipient: Bob. Enter a complete email address.');
  expect(() => confirmedRecipients([], ' ', true)).toThrow('Enter at least one To email address.');
  expect(confirmedRecipients([], '', false)).toEqual([]);
  expect(() => withRecipient(many.slice(0, 25), 'new@x.example')).toThrow('Maximum 25 recipients per field.');
  expect(
    copyCount([
      { chips: ['a', 'b'], typed: '' },
      { chips: [], typed: ' x; y z ' },
    ]),
  ).toBe(5);
});

test('suggestions: the beginning of an address first, two letters find nicknames alone', () => {
  const people = [
    { address: 'zoe@x.example', name: 'Zoe Ann' },
    { address: 'ANN@firm.example' },
    { address: 'ann@firm.example', name: 'Ann Lee', nickname: 'Boss' },
    { address: 'joann@firm.example', nickname: 'Jo' },
    { address: 'no address' },
    { address: 'mia@x.example', name: 'Mia Lindner' },
    { address: 'mia@x.example', name: 'Mia Berg' },
  ];
  const found = (typed: string, chosen: string[] = []) => suggestionsFor(queryOf(typed), people, chosen).map(({ address }) => address);
  expect(found('Ann')).toEqual(['ann@firm.example', 'zoe@x.example', 'joann@firm.example']);
  expect(found('ann', ['ann@firm.example'])).toEqual(['zoe@x.example', 'joann@firm.example']);
  expect([found('bo'), found('an'), found('a'), found('ann; b')]).toEqual([['ann@firm.example'], [], [], []]);
  expect([found('lindner'), found('berg')]).toEqual([['mia@x.example'], ['mia@x.example']]);
});

test.each([
  ['Anna Berg', 'anna@x.example', ['anna@x.example']],
  ['paul lang', 'paul@x.example', ['paul@x.example', 'lang@x.example']],
  ['eva', 'eva@x.example', ['eva@x.example']],
  ['mari', 'm.lang@x.example', []],
])('%j comes before longer names and those that only hold it, and a whole name means whoever has it', (typed, first, named) => {
  const people = [
    { address: 'anna@x.example', name: 'Anna Berg', card: '1' },
    { address: 'zoe@x.example', name: 'Anna Bergmann', card: '2' },
    { address: 'paul@x.example', name: 'Paul Lang', card: '3' },
    { address: 'pl@home.example', name: 'Paul Lang', card: '3' },
    { address: 'lang@x.example', name: 'Paul Lang', card: '4' },
    { address: 'anna@old.example', name: 'Anna Berg' },
    { address: 'eva@x.example', name: 'Eva' },
    { address: 'r.huber@x.example', name: 'Rosemarie Huber' },
    { address: 'm.lang@x.example', name: 'Maria Lang' },
  ];
  const found = suggestionsFor(queryOf(typed), people, []);
  expect([found[0]!.address, namedAmong(found, queryOf(typed))]).toEqual([first, named]);
});

test.each([
  ['joa', ['joann@firm.example'], 'joann@firm.example'],
  ['ann@firm.example', ['joann@firm.example'], 'ann@firm.example'],
  ['ann@firm.ex', ['ann@firm.example'], 'ann@firm.example'],
  ['ann@firm.example', [], 'ann@firm.example'],
])('Enter on %j with %j takes %j', (typed, shown, taken) => expect(entryTaken(typed, shown)).toBe(taken));

test.each([
  ['Anna Berg', 'an', ['', 'Anna', ' Berg']],
  ['Anna Berg', 'nna', ['A', 'nna', ' Berg']],
  ['Anna Berg', 'anna b', ['', 'Anna B', 'erg']],
  ['Anna', 'x', ['Anna', '', '']],
  ['Renée Groß', 'gross', ['Renée ', 'Groß', '']],
])('in %j %j matches %j', (text, query, parts) => expect(matchedPart(text, query)).toEqual(parts));
