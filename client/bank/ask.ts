// How the bank's screens reach whoever answers them: the bank and its treasury, the card terminal, the exchange, the chain of coins.
import { askServer } from '#page/asking/ask-server.ts';
import { bookingIds } from '#page/sending/booking-ids.ts';
import { busy } from '#page/sending/busy.ts';
import { AGAIN_AFTER, requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { bank } from './page.ts';

interface Question {
  /** GET, or with a body POST. */
  method?: string;
  body?: unknown;
  /** Said where the answer has no words. */
  otherwise: string;
  /** It is the same when it is sent twice, and its sender sends it again: true of all that names its request. */
  goesAgain?: boolean;
}

const namesRequest = (body: unknown): boolean => !!(body as { requestId?: string } | undefined)?.requestId;

/** Whatever is written holds the window's close until it was answered. A state that is put twice is the same: it is sent again where its answer is lost. */
export function ask<Answer>(
  address: string,
  { body, method = body === undefined ? 'GET' : 'POST', otherwise, goesAgain = method === 'PUT' || namesRequest(body) }: Question,
): Promise<Answer> {
  const send = (): Promise<Answer> =>
    askServer<Answer>(address, {
      method,
      body: body === undefined ? undefined : JSON.stringify(body),
      headers: { 'Content-Type': 'application/json' },
      cache: 'no-store',
      goesAgain,
      otherwise,
    });
  if (method === 'GET') return send();
  return busy(() => (method === 'PUT' ? retry(send, { waits: AGAIN_AFTER }) : send()));
}

const ofThisPage = requestIds();

/**
 * The one way to write what may happen only once: money and units that move, and what somebody opens or adds. `send` is given the body with
 * its request id. Until its answer was heard the device keeps it, unless it is a secret.
 */
export const writeOnce = <Answer>(
  address: string,
  body: object,
  send: (body: object & { requestId: string }) => Promise<Answer>,
  isSecret = false,
): Promise<Answer> =>
  sendOnce(bank.demo || isSecret ? ofThisPage : bookingIds, [address, body], (requestId) => send({ ...body, requestId }));
