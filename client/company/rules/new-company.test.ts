import { expect, test } from 'vitest';
import { requestOf } from './new-company.ts';

const made = [{ requestId: 'a', data: { issuer: 'Acme Robotics plc' } }];

test.each([
  ['the answer was lost and nothing is known of it', 'Velasund', [], true],
  ['its company is in the list, and the form still names it', 'Acme Robotics ', made, true],
  ['its company is in the list, and the form names another', 'Velasund', made, false],
])('a form is the same request: %s', (_, issuer, known, isSame) => {
  expect(requestOf('a', issuer, known) === 'a').toBe(isSame);
});
