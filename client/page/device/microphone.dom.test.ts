import { expect, test, vi } from 'vitest';
import { takeMicrophone } from './microphone.ts';

test('whoever has the microphone lets it go for another part of the page, or of another window', async () => {
  const [note, call] = [vi.fn(), vi.fn()];
  takeMicrophone(note);
  takeMicrophone(call, 'taken by a call');
  expect(note).toHaveBeenCalledExactlyOnceWith('taken by a call');
  // Switched on again, it takes it from nobody.
  takeMicrophone(call, 'taken by a call');
  expect(call).not.toHaveBeenCalled();
  const elsewhere = new BroadcastChannel('zunt-microphone');
  for (const _ of [1, 2]) elsewhere.postMessage('taken');
  await vi.waitFor(() => expect(call).toHaveBeenCalledWith('taken'));
  takeMicrophone(note);
  expect([note, call].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  elsewhere.close();
});
