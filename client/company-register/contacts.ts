// What the forms of the road need besides the register: the member's cards and addresses. Each is read once, and again after it changed.
import { api } from './api.ts';
import { APPLY, COMPANY, render } from './page.ts';
import type { ContactsAnswer } from './rules/cards.ts';
import type { RoadSetup } from './rules/road.ts';

interface PageRead<Answer> {
  /** What is known; reads it when that is nothing yet, or old. */
  now(): { answer?: Answer; error?: string };
  /** It has changed. What is known stays until the next is there. */
  outdate(): void;
  again(): void;
}

/** Something that the page reads for itself, and draws when it is there. */
export function pageRead<Answer>(address: string): PageRead<Answer> {
  let answer: Answer | undefined;
  let error: string | undefined;
  let isWanted = true;
  async function read(): Promise<void> {
    isWanted = false;
    try {
      answer = await api<Answer>(address);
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

export const incubator = pageRead<ContactsAnswer>(`${COMPANY}/contacts`);
export const roadSetup = pageRead<RoadSetup>(`${APPLY}/setup`);
