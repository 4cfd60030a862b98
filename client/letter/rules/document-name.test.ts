import { expect, test } from 'vitest';
import { letterFileName } from './document-name.ts';

test.each([
  ['Offer: a/b.PDF', 'Offer_ a_b.pdf'],
  ['', 'Corporate letter.pdf'],
  [' .pdf ', 'Corporate letter.pdf'],
  ['../Übergabe', '.._Übergabe.pdf'],
  ['x'.repeat(200), `${'x'.repeat(160)}.pdf`],
])('a letter named %j is saved as %j', (name, file) => expect(letterFileName(name)).toBe(file));
