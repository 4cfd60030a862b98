// What a tab reads of the exchange: once for the page, and anew with the answer of every change.
import { answerOrder } from '#page/asking/answer-order.ts';
import type { ApiError } from '#page/asking/ask-server.ts';
import { retry } from '#page/waiting/retry.ts';
import { api, learnWith, listedIn, takeMade } from './api.ts';
import { whenBack } from './coming-back.ts';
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
  const order = answerOrder();
  const show = (answer: Answer): Promise<void> => {
    known = answer;
    return takeMade((answer as { made?: Readonly<Record<string, string | null>> }).made);
  };
  /** Nothing is taken away by a read that fails while something is shown. */
  async function read(): Promise<void> {
    runs = true;
    const isWanted = order.read();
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
  async function readLatest(): Promise<Answer | undefined> {
    const isWanted = order.read();
    const answer = await retry(() => api<Answer>(address));
    if (!isWanted()) return undefined;
    await show(answer);
    return answer;
  }
  learnWith(async () => {
    if (!known || 'error' in known) return false;
    const before = listedIn(known);
    const answer = await readLatest();
    if (!answer) return false;
    render();
    return listedIn(answer) !== before;
  });
  // Others decide on what is shown here.
  whenBack(() => known && !('error' in known) && !runs && read());
  return {
    get() {
      if (!known && !runs) void read();
      return known;
    },
    async change(sending) {
      const end = order.write();
      let answer: Answer | undefined;
      try {
        answer = await sending();
      } catch (failure) {
        // A conflict tells of something that is not shown here.
        if (end(false) || (failure as Partial<ApiError>).status === 409) void read();
        throw failure;
      }
      // Of two changes at the same time the first can be answered last, without the other one.
      if (end(true))
        await readLatest().catch(() => {
          known = answer;
        });
      else known = answer;
      return answer;
    },
    again() {
      known = undefined;
      render();
    },
  };
}
