import { afterEach, expect, test, vi } from 'vitest';
import type { MessageFilling } from '#composer/services.ts';
import { services } from '../services.ts';
import { handToNewMessage, takeAttachment } from './hand-overs.ts';

const filled = vi.fn(async (_: MessageFilling) => {});
services.composer = { fillCompose: filled } as unknown as typeof services.composer;

afterEach(() => filled.mockClear());

const lastKey = (launch: { mock: { calls: unknown[][] } }): string => /attach=(\w+)$/.exec(String(launch.mock.calls.at(-1)![0]))![1]!;

test('each new message takes its own file alone', async () => {
  const launch = vi.fn(() => true);
  window.zuntDesktopWindow = launch;
  const keys = ['first', 'second'].map((subject) => {
    expect(handToNewMessage({ file: new File(['%PDF'], `${subject}.pdf`), subject, text: 'See below.' })).toBe(true);
    return lastKey(launch);
  });
  for (const key of keys.toReversed()) {
    takeAttachment(key);
    await vi.waitFor(() => expect(filled).toHaveBeenCalled());
    const { subject, files } = filled.mock.calls.pop()![0];
    const own = key === keys[0] ? 'first' : 'second';
    expect([subject, files![0]!.name, files![0]!.type]).toEqual([own, `${own}.pdf`, 'application/pdf']);
    filled.mockClear();
  }
});

test('what is no key is not asked for, and what is no file is not taken', async () => {
  const asked = vi.fn();
  const other = new BroadcastChannel('zunt-attach');
  other.onmessage = ({ data }) => asked(data.key);
  for (const key of ['abcdefghijk', 'Abcdefghijkl', 'abcdefghijkl']) takeAttachment(key);
  await vi.waitFor(() => expect(asked.mock.calls).toEqual([['abcdefghijkl']]));
  other.postMessage({ type: 'file', key: 'abcdefghijkl', file: '/etc/passwd' });
  other.postMessage({ type: 'file', key: 'abcdefghijkl', file: new Blob(['%PDF']), subject: 'x'.repeat(300) });
  await vi.waitFor(() => expect(filled).toHaveBeenCalledOnce());
  const { subject, files } = filled.mock.calls[0]![0];
  expect([subject!.length, files![0]!.name]).toEqual([250, 'document.pdf']);
  other.close();
});
