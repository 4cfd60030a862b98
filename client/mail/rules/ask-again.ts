const ASK_AGAIN_MS = [2000, 5000, 10_000, 20_000, 30_000];

/**
 * Repeats a question until its answer is whole. A missing answer counts as one that is not. Ends without a word once
 * nobody wants to know any more.
 */
export async function askAgainUntilWhole<Answer extends { incomplete?: boolean }>({
  ask,
  current,
  take,
  wait,
}: {
  ask(): Promise<Answer>;
  current(): boolean;
  take(answer: Answer): void;
  wait(milliseconds: number): Promise<unknown>;
}): Promise<void> {
  for (let attempt = 0; ; attempt++) {
    await wait(ASK_AGAIN_MS[Math.min(attempt, ASK_AGAIN_MS.length - 1)]!);
    if (!current()) return;
    const answer = await ask().catch(() => undefined);
    if (!current()) return;
    if (answer) take(answer);
    if (answer && !answer.incomplete) return;
  }
}
