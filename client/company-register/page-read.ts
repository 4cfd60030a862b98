// What the page reads for itself: when it is first needed, and again after it has changed.
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from './api.ts';
import { render } from './page.ts';

interface PageRead<Answer> {
  /** What is known; reads it when that is nothing yet, or old. */
  now(): { answer?: Answer; error?: string };
  /** It has changed. What is known stays until the next is there. */
  outdate(): void;
  again(): void;
}

export function pageRead<Answer>(address: string): PageRead<Answer> {
  let answer: Answer | undefined;
  let error: string | undefined;
  let isWanted = true;
  const asked = answerOrder();
  async function read(): Promise<void> {
    isWanted = false;
    const isNewest = asked.read();
    try {
      const now = await api<Answer>(address);
      if (isNewest()) answer = now;
    } catch (failure) {
      error = (failure as Error).message;
    }
    render();
  }
  return {
    now() {
      if (isWanted) void read();
      return { answer, error };
    },
    outdate() {
      isWanted = true;
    },
    again() {
      error = undefined;
      isWanted = true;
      render();
    },
  };
}
