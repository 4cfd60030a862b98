// How a call outlives a bad line: when it asks again, and who begins a connection anew.
import { statusOf } from './transmit.ts';

const POLL_PAUSE = 1200;
const LONGEST_PAUSE = 10_000;
const ENDING = new Set([400, 401, 403, 404, 410]);
const PATIENCE = 10_000;
/** Two whose lines came back together may ask the server so long after each other. */
export const COMES_BACK = 20_000;

/** The pause before the next poll, after so many that failed in a row. */
export const pollPause = (failures: number): number =>
  failures === 0 ? POLL_PAUSE : Math.min(LONGEST_PAUSE, POLL_PAUSE * 2 ** Math.min(failures, 4));

/** The server has ended this stay; anything else may pass. */
export const endsStay = (failure: unknown): boolean => ENDING.has(statusOf(failure) ?? 0);

export interface LineHealth {
  /** When it was first found without a connection. */
  unhealthySince?: number;
  restartedAt?: number;
}

/** Only one of the two begins anew, or their offers would meet. */
export const mayRestart = (
  own: string,
  other: string,
  { unhealthySince = Infinity, restartedAt = -Infinity }: LineHealth,
  now: number,
): boolean => own < other && now - unhealthySince >= PATIENCE && now - restartedAt >= PATIENCE;

/**
 * Whether somebody of whom the server no longer hears may still be there. A line that was interrupted may come back. Browsers don't give it
 * up while it is begun anew, and whose device has gone out would stay as a still picture.
 */
export const isTalking = ({ connectionState, unhealthySince }: LineHealth & { connectionState: string }, now: number): boolean =>
  connectionState === 'connected' || (connectionState === 'disconnected' && now - (unhealthySince ?? now) < COMES_BACK);
