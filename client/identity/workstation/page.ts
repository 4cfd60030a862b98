// What the workstation page asks of the server, and what its steps share.
import { ApiError, askServer } from '#page/asking/ask-server.ts';

export interface WorkstationContext {
  label: string;
  deviceName: string;
  /** The administrator whom the workstation is for. */
  recipient?: string;
  state?: string;
  authenticator?: boolean;
  biometric?: boolean;
}
export interface WorkstationFailure extends Error {
  status?: number;
}
const PATIENCE_MS = 20_000;
const FAILED = 'Please try again.';

export async function ask<Answer>(path: string, body: unknown): Promise<Answer> {
  const headers = { 'Content-Type': 'application/json' };
  const request = { method: 'POST', headers, body: JSON.stringify(body), signal: AbortSignal.timeout(PATIENCE_MS), otherwise: FAILED };
  try {
    return await askServer<Answer>(`/bank/workstations/${path}`, request);
  } catch (failure) {
    throw failure instanceof ApiError ? failure : new Error(FAILED, { cause: failure });
  }
}

/** Tells what went wrong, and offers the ways on from there. */
export function fail(page: WorkstationPage, { message, status }: WorkstationFailure): void {
  page.say(message || FAILED, true);
  page.show(page.part('workstation-restart'));
  const signIn = page.part<HTMLAnchorElement>('workstation-signin');
  if (status !== 401 || !signIn) return;
  signIn.href = page.signInAddress();
  signIn.hidden = false;
}

/** How the page is left; a replaced address does not come back with the browser's back button. */
export interface Leaving {
  open(address: string): void;
  replace(address: string): void;
}

export interface WorkstationPage extends Leaving {
  part<Part extends HTMLElement = HTMLElement>(mark: string): Part | null;
  say(message: string, isError?: boolean): void;
  show(part: HTMLElement | null, on?: boolean): void;
  signInAddress(): string;
  /** What the bank desk gave this page to bring back to it. */
  connection: { state: string | null; codeChallenge: string | null };
  /** Asks to be let into the bank desk, and goes there. */
  connect(proof: Record<string, unknown>): Promise<void>;
}
