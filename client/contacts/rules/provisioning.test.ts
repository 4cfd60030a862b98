import { expect, test } from 'vitest';
import type { Contact } from './contact.ts';
import {
  type AdminConfig,
  authorisedUsers,
  contactAlignedSignature,
  describeContactPassword,
  isAnothersName,
  mailboxProblem,
  organisationChoices,
  type ProvisionedProfile,
} from './provisioning.ts';

test('a managing member who is taken off goes, here or by somebody else, and everybody else stays', () => {
  const own = ['box', 'sender', 'owner'];
  expect(authorisedUsers(own, [...own, 'a', 'b'], ['a', 'b'], ['b', 'c'])).toEqual([...own, 'b', 'c']);
  expect(authorisedUsers(own, [...own, 'a'], ['a', 'b'], ['a', 'b', 'c'])).toEqual([...own, 'a', 'c']);
});

test('organisations stand in the order of their numbers as texts, those without one last', () => {
  const organizations = { nine: { name: 'A' }, ten: { name: 'B' }, none: { name: 'C' } };
  const config = { organizations, organizationNumbers: { nine: '9', ten: '10' }, organizationLabels: { ten: 'Ten' } };
  expect(organisationChoices(config as unknown as AdminConfig).map(({ label }) => label)).toEqual(['Ten', 'A', 'C']);
});

test.each([
  ['Anna Weber', 'Anna Klein', false],
  ['ANNA-LENA DE VRIES', 'Lena Smit', false],
  ['Piet van den Berg', 'Lena van den Bosch', true],
  ['van den Berg', 'Piet van den Berg', false],
])('%j in place of %j is another person: %j', (name, before, isAnother) => expect(isAnothersName(name, before)).toBe(isAnother));

const row = { email: '', hasLogin: true, hasPassword: true, blocked: false, mustChange: false, secondStep: false };
const on = { senderAddress: 'a@here.example', enabled: true, blockedReason: '' };
test.each([
  [on, { row }, ''],
  [on, undefined, ''],
  [on, {}, 'No sign-in yet - set a password'],
  [on, { row: { ...row, blocked: true } }, 'Its password is blocked as compromised'],
  [{ ...on, senderAddress: 'a@there.example' }, { row }, 'there.example is not active yet'],
  [{ ...on, enabled: false, blockedReason: 'Left' }, {}, 'This mailbox is switched off'],
])('%j with the sign-in %j: %j', (profile, signIn, problem) => {
  const config = { domains: { 'here.example': { enabled: true, status: 'active' } } } as unknown as AdminConfig;
  expect(mailboxProblem(config, profile as ProvisionedProfile, signIn)).toBe(problem);
});

test('a starting password and a second step are both told', () => {
  expect(describeContactPassword({ ...row, blocked: true, linkSent: false })).toContain("platform's administrator sets a new password");
  expect(describeContactPassword({ ...row, mustChange: true, secondStep: true })).toBe(
    'Starting password set - they choose their own when they next sign in. Second step is on.',
  );
});

test.each([
  // What the contact does not say stays as it was signed.
  [{ name: 'Ann Lee', jobTitle: 'Junior Architect', department: 'Interiors', organization: 'Lee & Co' }, {}],
  [
    { name: 'Ann Lee', jobTitle: 'Architect' },
    { occupation: 'Architect', textHtml: '' },
  ],
  [
    {
      name: 'Ann Lee',
      jobTitle: 'Lead',
      organization: 'Lee & Co',
      phones: [
        { label: 'home', value: '2' },
        { label: 'work', value: '3' },
      ],
    },
    { occupation: 'Lead\nLee & Co', textHtml: '', phone: '3' },
  ],
] as const)('the signature for %j', (contact, signed) => {
  const textHtml = '<b>Junior Architect Interiors</b>, Lee & Co';
  const signature = { name: 'A. Lee', occupation: 'Junior Architect Interiors, Lee & Co', textHtml, phone: '1', color: '#123456' };
  expect(contactAlignedSignature(signature, contact as Partial<Contact>)).toEqual({ ...signature, name: 'Ann Lee', ...signed });
});
