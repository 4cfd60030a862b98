import { expect, test, vi } from 'vitest';
import type { Mesh } from './mesh.ts';
import { ownLines } from './own-lines.ts';

function chat(answer: (text: string) => Promise<unknown>) {
  const field = document.createElement('input');
  const list = document.createElement('ol');
  const sent: string[] = [];
  const failed = vi.fn();
  const lines = ownLines({
    field: () => field,
    show(text) {
      const line = document.createElement('li');
      line.textContent = text;
      list.append(line);
      return line;
    },
    send({ text }) {
      sent.push(text);
      return answer(text);
    },
    failed,
  });
  const mesh = { participantId: 'anna', isOver: false } as Mesh;
  const say = (text: string): void => {
    field.value = text;
    lines.send(mesh);
  };
  const shown = () => [...list.children].map((line) => line.textContent + (line.className ? '…' : ''));
  return { field, sent, failed, say, shown, lines, mesh };
}

test('lines arrive in the order in which they were written, and stand in the list meanwhile', async () => {
  let arrive = (): void => {};
  const { sent, say, shown, lines } = chat(
    () =>
      new Promise<void>((resolve) => {
        arrive = resolve;
      }),
  );
  say('Shall I pay the 5,000 now?');
  say('No, wait until Monday');
  await vi.waitFor(() => expect(sent).toEqual(['Shall I pay the 5,000 now?']));
  expect(shown()).toEqual(['Shall I pay the 5,000 now?…', 'No, wait until Monday…']);
  expect(lines.waiting().map(([, text]) => text)).toEqual(['Shall I pay the 5,000 now?', 'No, wait until Monday']);
  arrive();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  arrive();
  await vi.waitFor(() => expect(shown()).toEqual(['Shall I pay the 5,000 now?', 'No, wait until Monday']));
});

test('what cannot be sent comes back into the field, before what was written since', async () => {
  const { field, failed, say, shown } = chat(async (text) => {
    if (text !== 'two') throw Object.assign(new Error('Refused'), { status: 400 });
  });
  for (const text of ['one', 'two', 'three']) say(text);
  field.value = 'four';
  await vi.waitFor(() => expect(failed).toHaveBeenCalledTimes(2));
  expect([field.value, shown()]).toEqual(['one three four', ['two']]);
});
