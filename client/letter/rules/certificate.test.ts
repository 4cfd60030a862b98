import { expect, test } from 'vitest';
import { digestOf, fingerprintSource } from './certificate.ts';

test('one state of a letter has one fingerprint', () => {
  const source = fingerprintSource({ html: '<p>Hello</p>', template: { id: 'corporate', name: 'corporate' }, signatures: [] });
  expect(source).toBe('{"html":"<p>Hello</p>","template":{"id":"corporate","name":"corporate","version":0},"signatures":[]}');
  expect(digestOf(source)).toEqual({
    contentBytes: 100,
    sha256: '9c83d7aea786bc70a4055d0ca8f56e04ddcc6cca588001b15744af94576df266',
  });
});
