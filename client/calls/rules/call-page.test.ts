import { expect, test } from 'vitest';
import { callInputs, initialsOf } from './call-inputs.ts';
import { mayFill, pictureGrid } from './picture-grid.ts';
import { endsStay, isTalking, mayRestart, pollPause } from './reconnect.ts';

test.each([
  [0, true, 1, 1, 1],
  [2, false, 1, 2, 1],
  [3, true, 3, 1, 1],
  [3, false, 2, 2, 2],
  [4, true, 2, 2, 1],
  [5, true, 3, 2, 2],
  [7, true, 4, 2, 2],
  [9, true, 4, 3, 4],
  [9, false, 3, 3, 1],
  [11, true, 4, 3, 2],
])('%i others, wide: %s, stand in %i × %i, the first over %i', (others, isWide, columns, rows, firstSpan) =>
  expect(pictureGrid(others, isWide)).toEqual({ columns, rows, firstSpan }),
);

test('a picture fills its place while at least half of it stays seen', () => {
  expect([mayFill(0.5625, 1.78), mayFill(4 / 3, 16 / 9)]).toEqual([false, true]);
});

test('a lost line is asked for after longer and longer pauses, and only one side begins anew', () => {
  expect([0, 1, 2, 3, 4, 9].map(pollPause)).toEqual([1200, 2400, 4800, 9600, 10_000, 10_000]);
  expect([410, 403, 502, undefined].map((status) => endsStay({ status }))).toEqual([true, true, false, false]);
  const lost = { unhealthySince: 0 };
  expect([mayRestart('a', 'b', lost, 10_000), mayRestart('b', 'a', lost, 10_000), mayRestart('a', 'b', lost, 9999)]).toEqual([
    true,
    false,
    false,
  ]);
  expect(mayRestart('a', 'b', { ...lost, restartedAt: 10_000 }, 19_999)).toBe(false);
});

test('of whom the server hears nothing stays while they are seen, or may be again in a moment', () => {
  const stays = (connectionState: string, unhealthySince?: number) => isTalking({ connectionState, unhealthySince }, 20_000);
  expect([stays('connected'), stays('disconnected'), stays('disconnected', 1)]).toEqual([true, true, true]);
  expect([stays('disconnected', 0), stays('failed'), stays('new')]).toEqual([false, false, false]);
});

const opened = (address: string, isAnswered = true, goesOn = false) =>
  callInputs({ address: new URL(address, 'https://zunt.example'), token: '0123456789', isPrivateChat: false, isAnswered, goesOn });
const RING = 'f5cda135-4696-45d1-882d-7d966fc26caa';

test('what an address may ask of the call page', () => {
  const path = `/c/0123456789?messages=1&answered=1&calling=Jonas&ring=${RING}`;
  expect(opened(path)).toMatchObject({
    token: '0123456789',
    isFromChat: true,
    isAnswered: true,
    ringId: RING,
    called: { name: 'Jonas' },
    face: '',
  });
  // Whoever follows a link is neither seen nor heard before they say so, and reads nothing that it made up.
  expect(opened(`${path}&face=/a.svg`, false)).toMatchObject({ isAnswered: false, called: undefined, face: '', ringId: '' });
  expect(opened(path, false, true)).toMatchObject({ isAnswered: false, called: { name: 'Jonas' } });
  expect(opened(`${path}&wall=1`)).toMatchObject({ isFromChat: false, isAnswered: false, ringId: '', called: undefined });
  expect(opened(path.replace(RING, RING.toUpperCase())).ringId).toBe('');
  for (const [face, shown] of [
    ['/avatars/beard.svg', '/avatars/beard.svg'],
    ['//elsewhere.example/x.svg', ''],
    ['https://elsewhere.example/x.svg', ''],
    ['/\\elsewhere.example/x.svg', ''],
  ])
    expect(opened(`/c/0123456789?answered=1&face=${encodeURIComponent(face!)}`).face).toBe(shown);
  expect(['North Hall Team', ''].map(initialsOf)).toEqual(['NH', '?']);
});
