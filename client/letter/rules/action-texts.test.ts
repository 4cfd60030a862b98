import { expect, test } from 'vitest';
import type { StoredContact } from '#contacts/rules/contact.ts';
import { memberMeant, searchSummary } from './action-texts.ts';

const contact = (id: string, name: string, more = {}) => ({ id, name, organization: '', email: '', ...more }) as StoredContact;

test('the assistant is told whom he can choose, and only those', () => {
  expect(searchSummary([contact('5', 'Ann Lee', { organization: 'Acme', email: 'ann@acme.example' }), contact('6', 'Ann')], 'ann')).toEqual(
    {
      text: `Here's what I found for "ann": Ann Lee (Acme) <ann@acme.example> [contactId: 5], Ann [contactId: 6]. Which one would you like to use? When you pick one, use its exact contactId.`,
      offered: ['5', '6'],
    },
  );
  const long = searchSummary([contact('1', 'A'.repeat(900)), contact('2', 'B'.repeat(900)), contact('3', 'C')], 'x');
  expect([long.offered, long.text.includes(", and 2 more - ask to narrow the search if the right one isn't shown")]).toEqual([['1'], true]);
  expect(searchSummary([], 'Zoe').text).toMatch(/^I couldn't find anyone matching "Zoe"/);
});

test.each([
  [
    'marta keller',
    '',
    'More than one person on your team is named "marta keller" - which one did you mean: Marta Keller (a@x), Marta Keller (b@x)?',
  ],
  ['Marta Keller', 'B@X', '2'],
  ['Marta Keller', 'c@x', expect.stringContaining('More than one')],
  ['Zoe', '', `I couldn't find "Zoe" among your team - could you give me their exact name?`],
])('%s at %j', (name, address, meant) => {
  const members = [
    { id: '1', name: 'Marta Keller', address: 'a@x' },
    { id: '2', name: 'Marta Keller', address: 'b@x' },
  ];
  const found = memberMeant(members, name, address);
  expect(typeof found === 'string' ? found : found.id).toEqual(meant);
});
