// What a tab reads of the exchange: once for the page, and anew with the answer of every change.
import type { ApiError } from '#page/ask-server.ts';
import { retry } from '#page/retry.ts';
import { newest } from '#ui/newest.ts';
import { api, learnWith, takeMade } from './api.ts';
import { page, type Read, render } from './page.ts';

export interface TabRead<Answer> {
  /** Nothing while the first read runs. */
  get(): Read<Answer> | undefined;
  /** Sends a change; its answer is what the page shows from then on. */
  change(sending: () => Promise<Answer>): Promise<Answer>;
  again(): void;
}

export function tabRead<Answer extends object>(address: string): TabRead<Answer> {
  let known: Read<Answer> | undefined;
  let runs = false;
  const reads = newest();
  const show = (answer: Answer): Promise<void> => {
    known = answer;
    return takeMade((answer as { made?: Readonly<Record<string, string | null>> }).made);
  };
  /** Nothing is taken away by a read that fails while something is shown. */
  async function read(): Promise<void> {
    runs = true;
    const isWanted = reads();
    try {
      const answer = await api<Answer>(address);
      if ((answer as { registered?: boolean }).registered === false) page.state.unregistered = true;
      if (isWanted()) await show(answer);
    } catch (failure) {
      const { status, message } = failure as ApiError;
      if (status === 403) page.state.unregistered = true;
      else if (isWanted() && (!known || 'error' in known)) known = { error: message };
    }
    runs = false;
    render();
  }
  learnWith(async () => {
    if (!known || 'error' in known) return false;
    const before = JSON.stringify(known);
    const isWanted = reads();
    const answer = await retry(() => api<Answer>(address));
    if (!isWanted()) return false;
    await show(answer);
    render();
    return JSON.stringify(answer) !== before;
  });
  // Others decide on what is shown here.
  addEventListener('focus', () => known && !('error' in known) && !runs && void read());
  return {
    get() {
      if (!known && !runs) void read();
      return known;
    },
    async change(sending) {
      const answer = await sending().catch((failure: Partial<ApiError>) => {
        // A conflict tells of something that is not shown here.
        if (failure.status === 409) void read();
        throw failure;
      });
      // What is still being read is older.
      reads();
      known = answer;
      return answer;
    },
    again() {
      known = undefined;
      render();
    },
  };
}
