// Sending over a poor line: one request id on every try, so that the server carries a thing out once.

import { newId } from '#page/rules/new-id.ts';

const MAY_PASS = new Set([408, 425, 429, 500, 502, 503, 504]);
const MOST_TRIES = 6;

export const statusOf = (failure: unknown): number | undefined => (failure as { status?: number } | undefined)?.status;

/** No answer came, or one that says the server was busy or out of reach. */
export function retryable(failure: unknown): boolean {
  const status = statusOf(failure);
  return !status || MAY_PASS.has(status);
}

const waitAWhile = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Tries `send` up to six times while `isActive` holds, for the call or chat that it belongs to may end meanwhile. */
export async function transmit<Answer>(
  send: (requestId: string) => Promise<Answer>,
  isActive: () => boolean,
  {
    wait = waitAWhile,
    requestId = newId(),
    random = Math.random,
  }: { wait?(milliseconds: number): Promise<unknown>; requestId?: string; random?(): number } = {},
): Promise<Answer> {
  for (let tries = 1; ; tries += 1) {
    if (!isActive()) throw Object.assign(new Error('Conversation closed'), { status: 410 });
    try {
      return await send(requestId);
    } catch (failure) {
      if (tries === MOST_TRIES || !retryable(failure)) throw failure;
    }
    await wait(Math.min(5000, 350 * 2 ** (tries - 1)) + random() * 200);
  }
}

/** What a call's writing line remembers of the last text that has not arrived. */
export interface RetriedText {
  chatRetry?: { participantId: string; text: string; id: string };
}

/** The same text of the same participant keeps its id when it is sent again. */
export function callTextKey({ chatRetry }: RetriedText, participantId: string, text: string): string {
  return chatRetry?.participantId === participantId && chatRetry.text === text ? chatRetry.id : newId();
}
