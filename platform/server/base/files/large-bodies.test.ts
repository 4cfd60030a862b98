import { expect, test } from 'vitest';
import { oneByOne } from './large-bodies.ts';

test('large bodies are read one after the other, also after one that failed', async () => {
  let running = 0;
  const most: number[] = [];
  const work = (fails: boolean) => async (): Promise<void> => {
    running += 1;
    most.push(running);
    await new Promise((resolve) => setTimeout(resolve));
    running -= 1;
    if (fails) throw new Error('Not whole');
  };
  const ended = await Promise.allSettled([true, false, false].map((fails) => oneByOne(work(fails))));
  expect(ended.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
  expect(most).toEqual([1, 1, 1]);
});
