/*
 * Drives a save chain by hand, with faked time and a server that answers only when told to. Each
 * send lands in `answers` in order, and a case settles it with `take` or `refuse`. `page` is what
 * the chain copies, so it has to be set before the change or save that should carry it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { saveChain } from './save-chain.ts';

let page = '';
let answers: { copy: string; take(): Promise<void>; refuse(): Promise<void> }[] = [];
const taken = vi.fn();
const failed = vi.fn();

const start = () =>
  saveChain<string, string>({
    copy: () => page,
    isSamePage: () => true,
    send: (copy) =>
      new Promise((resolve, reject) => {
        // Letting no time pass still runs the waiting promise steps, so the chain has reacted
        // before the case looks at it.
        const settle = (work: () => void) => async () => {
          work();
          await vi.advanceTimersByTimeAsync(0);
        };
        answers.push({ copy, take: settle(() => resolve(copy)), refuse: settle(() => reject(new Error('no'))) });
      }),
    taken: (answer, _, isNewest) => taken(answer, isNewest),
    failed,
    clock: { start: (work, time) => setTimeout(work, time), stop: (timer) => clearTimeout(timer as number) },
  });

// `page` is not reset here and keeps its text from the case before.
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  answers = [];
});

test('a burst of changes is one save, and a later change waits for it', async () => {
  const chain = start();
  const change = (text: string): void => {
    page = text;
    chain.change();
  };
  change('a');
  await vi.advanceTimersByTimeAsync(500);
  change('ab');
  await vi.advanceTimersByTimeAsync(699);
  // 1199 ms have gone since 'a' but only 699 since 'ab': a change starts the wait of 700 anew.
  expect(answers).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(1);
  expect(answers.map(({ copy }) => copy)).toEqual(['ab']);

  // However many come meanwhile, the last one carries them all.
  for (const text of ['abc', 'abcd']) {
    change(text);
    await vi.advanceTimersByTimeAsync(5000);
  }
  expect(answers).toHaveLength(1);
  await answers[0]!.take();
  expect(answers.map(({ copy }) => copy)).toEqual(['ab', 'abcd']);
  await answers[1]!.take();
  // The first answer is not the newest, as the page had moved on to 'abcd' before it came.
  expect(taken.mock.calls).toEqual([
    ['ab', false],
    ['abcd', true],
  ]);
});

test('what failed is sent again by the next that needs it, and by nobody else', async () => {
  const chain = start();
  page = 'a';
  chain.change();
  await vi.advanceTimersByTimeAsync(700);
  await answers[0]!.refuse();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([answers.length, chain.isSettled()]).toEqual([1, false]);

  const saved = chain.saved();
  await vi.advanceTimersByTimeAsync(0);
  await answers[1]!.refuse();
  await expect(saved).resolves.toBe(false);

  const again = chain.saved();
  await vi.advanceTimersByTimeAsync(0);
  // The save under way carries 'a', so even its success leaves 'ab' unsaved and `again` resolves
  // to false.
  page = 'ab';
  chain.change();
  await answers[2]!.take();
  await expect(again).resolves.toBe(false);
});

test('a failure is forgotten once a later save carried its changes', async () => {
  const chain = start();
  page = 'a';
  void chain.save();
  await vi.advanceTimersByTimeAsync(0);
  page = 'ab';
  void chain.save();
  await answers[0]!.refuse();
  await answers[1]!.take();
  expect(taken).toHaveBeenCalledWith('ab', true);
  await expect(chain.saved()).resolves.toBe(true);
  // Still two: the save of 'ab' made up for the refused one, so `saved` had nothing to send.
  expect(answers).toHaveLength(2);
});

test('nothing is sent any more for a page that is gone', async () => {
  const chain = start();
  void chain.save();
  void chain.save();
  await vi.advanceTimersByTimeAsync(0);
  // One save is under way and one waits. After this the refusal neither starts the second nor
  // reaches `failed`.
  chain.reset();
  await answers[0]!.refuse();
  expect([answers.length, chain.isSettled()]).toEqual([1, true]);
  expect(failed).not.toHaveBeenCalled();
});
