import { expect, test } from 'vitest';
import { changesBetween, withChanges } from './record-changes.ts';

const card = {
  name: 'Ann',
  phone: '1',
  address: { city: 'Wien', street: 'Ring 1' },
  owners: [
    { id: 'a', shares: 1 },
    { id: 'b', shares: 2 },
    { id: 'c', shares: 3 },
  ],
};

test('two windows change one record, and nobody’s work is lost', () => {
  const mine = {
    ...card,
    phone: '2',
    address: { ...card.address, city: 'Graz' },
    owners: [
      { id: 'c', shares: 3 },
      { id: 'a', shares: 9 },
      { id: 'd', shares: 4 },
    ],
  };
  const theirs = {
    ...card,
    name: 'Anna',
    address: { ...card.address, street: 'Ring 2' },
    owners: [...card.owners.slice(0, 2), { id: 'e', shares: 5 }, { id: 'c', shares: 7 }],
  };
  const changes = changesBetween(card, mine);
  const { record, conflicts } = withChanges(theirs, changes);
  expect(conflicts).toEqual([]);
  expect(record).toEqual({
    name: 'Anna',
    phone: '2',
    address: { city: 'Graz', street: 'Ring 2' },
    owners: [
      { id: 'c', shares: 7 },
      { id: 'a', shares: 9 },
      { id: 'e', shares: 5 },
      { id: 'd', shares: 4 },
    ],
  });
  // Sent again, because the answer was lost.
  expect(withChanges(record, changes)).toEqual({ record, conflicts: [] });
});

test('where both changed the same thing theirs stays and the conflict is told, unless the change insists', () => {
  const changes = changesBetween(card, { ...card, phone: '2', owners: card.owners.slice(1) });
  const theirs = { ...card, phone: '3', owners: [{ id: 'a', shares: 8 }, ...card.owners.slice(1)] };
  const { record, conflicts } = withChanges(theirs, changes);
  expect(record).toEqual(theirs);
  expect(conflicts).toEqual([
    { path: ['phone'], from: '1', to: '2', theirs: '3' },
    { path: ['owners', 'a'], from: { id: 'a', shares: 1 }, theirs: { id: 'a', shares: 8 } },
  ]);
  expect(withChanges(theirs, changes, { insist: true }).record).toEqual({ ...card, phone: '2', owners: card.owners.slice(1) });
  // What the window had sent itself, without hearing of it, is no conflict.
  expect(withChanges(theirs, [{ path: ['phone'], from: '1', sent: '3', to: '2' }])).toEqual({
    record: { ...theirs, phone: '2' },
    conflicts: [],
  });
  // Of an entry that is gone, only that is told, however much was changed on it.
  const edited = { ...card, owners: [{ id: 'a', shares: 5, note: 'Paid' }, ...card.owners.slice(1)] };
  expect(withChanges({ ...card, owners: [] }, changesBetween(card, edited))).toEqual({
    record: { ...card, owners: [] },
    conflicts: [{ path: ['owners', 'a'] }],
  });
});

test('neither the record nor what was told of it changes with what comes later', () => {
  const kept = structuredClone(card);
  const { record, conflicts } = withChanges(kept, [
    { path: ['address', 'city'], from: 'Wien', to: 'Graz' },
    { path: ['address'], from: {}, to: { city: 'Linz' } },
    { path: ['address', 'street'], from: 'Ring 1', to: 'Ring 2' },
  ]);
  expect(kept).toEqual(card);
  expect(record.address).toEqual({ city: 'Graz', street: 'Ring 2' });
  expect(conflicts).toMatchObject([{ path: ['address'], theirs: { city: 'Graz', street: 'Ring 1' } }]);
});

test('records that are alike have no changes between them', () => {
  expect(changesBetween(card, { ...structuredClone(card), note: undefined })).toEqual([]);
  expect(changesBetween({ tags: ['a'] }, { tags: ['a', 'b'] })).toEqual([{ path: ['tags'], from: ['a'], to: ['a', 'b'] }]);
});
