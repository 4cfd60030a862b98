import { noteLostLine } from './bring-files.ts';
import { fetchAsOwner } from './page-owner.ts';

/** What the server said when it refused: the one way in which a request fails that got an answer. */
export class ApiError extends Error {
  status: number;
  code: string;
  requestId: string;
  payload: Record<string, unknown>;

  constructor(status: number, payload: Record<string, unknown>, message?: string) {
    super(message ?? (textOf(payload.detail) || textOf(payload.error) || `Request failed (${status})`));
    this.name = 'ApiError';
    this.status = status;
    this.code = textOf(payload.code);
    this.requestId = textOf(payload.requestId);
    this.payload = payload;
  }

  /** The server's answer, as the sign-in's bridge names it. */
  get data(): Record<string, unknown> {
    return this.payload;
  }
}

export const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

/** Asks the server and gives its answer. A refusal fails in its words, or with `otherwise` where it has none. */
export async function askServer<Answer = Record<string, unknown>>(
  path: string,
  { otherwise, ...options }: RequestInit & { otherwise?: string } = {},
): Promise<Answer> {
  const { ok, status, data } = await readAnswer(path, options);
  if (!ok) throw new ApiError(status, data, textOf(data.error) || otherwise);
  return data as Answer;
}

interface ServerAnswer {
  ok: boolean;
  status: number;
  data: Record<string, unknown>;
}

export const OUT_OF_REACH = 'The service could not be reached. Check your connection and try again.';

/** A line can swallow a question. Without an end whoever waits for its answer would do so for good. */
const ANSWERED_WITHIN_MS = 60_000;
/** Whatever is large needs longer on a poor line, so many characters each millisecond. */
const POOR_LINE = 2;

/** The answer, once it begins to come. Files, and whoever set a time of their own, have all the time that they need. */
async function answered(path: string, options: RequestInit = {}, ahead?: Promise<Response>): Promise<Response> {
  const { body, signal } = options;
  if (signal || (body && typeof body !== 'string')) return fetchAsOwner(path, options, ahead);
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    const end = (): void => {
      fail(new TypeError('No answer came'));
      stop.abort();
    };
    timer = setTimeout(end, ANSWERED_WITHIN_MS + (body?.length ?? 0) / POOR_LINE);
  });
  try {
    return await Promise.race([late, fetchAsOwner(path, { ...options, signal: stop.signal }, ahead)]);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Sends a request and reads the whole answer; a body that is no JSON counts as empty. Without an answer, or with one that breaks
 * off, it fails as the browser's own request does, but in words for people. An answer that was asked for `ahead` is read instead.
 */
export async function readAnswer(path: string, options?: RequestInit, ahead?: Promise<Response>): Promise<ServerAnswer> {
  try {
    const response = await answered(path, options, ahead);
    const { ok, status, headers } = response;
    const data = record(await response.text());
    // A network that wants something of the person first sends its own page in the answer's place. Nothing was done then.
    if (ok && headers.get('Content-Type')?.startsWith('text/html')) throw new TypeError('A page came in place of the answer');
    return { ok, status, data };
  } catch (failure) {
    // Whoever set a time for the answer knows the failure by its name. In Safari only the signal has it.
    const isLate = [failure, options?.signal?.reason].some((reason) => (reason as Error | undefined)?.name === 'TimeoutError');
    if (isLate || failure instanceof TypeError) noteLostLine();
    if (isLate) throw new DOMException(OUT_OF_REACH, 'TimeoutError');
    throw failure instanceof TypeError ? new TypeError(OUT_OF_REACH, { cause: failure }) : failure;
  }
}

function record(body: string): Record<string, unknown> {
  try {
    const answer: unknown = JSON.parse(body);
    return answer && typeof answer === 'object' ? (answer as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}
