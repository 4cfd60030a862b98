import { noteLostLine } from '../waiting/bring-files.ts';
import { pause } from '../waiting/pause.ts';
import { retry } from '../waiting/retry.ts';
import { wholeAnswer } from '../waiting/whole-answer.ts';
import { fetchAsOwner, isCovered } from './page-owner.ts';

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

/** What was only asked for and lost on the line, or met a busy server, is asked for once more before anybody hears of it. */
const READ_AGAIN_MS = [700];
export const orReadAgain = <Answer>({ method = 'GET', signal }: RequestInit, ask: () => Promise<Answer>): Promise<Answer> =>
  method === 'GET' ? retry(ask, { waits: READ_AGAIN_MS, signal: signal ?? undefined }) : ask();

export interface Question extends RequestInit {
  /** What is sent may arrive twice, and its sender sends it again: it is given up as soon as a line may have swallowed it. */
  goesAgain?: boolean;
}

/** Asks the server and gives its answer. A refusal fails in its words, or with `otherwise` where it has none. */
export const askServer = <Answer = Record<string, unknown>>(
  path: string,
  { otherwise, ...options }: Question & { otherwise?: string } = {},
): Promise<Answer> =>
  orReadAgain(options, async () => {
    const { ok, status, data } = await readAnswer(path, options);
    if (!ok) throw new ApiError(status, data, textOf(data.error) || otherwise);
    return data as Answer;
  });

interface ServerAnswer {
  ok: boolean;
  status: number;
  data: Record<string, unknown>;
}

export const OUT_OF_REACH = 'The service could not be reached. Check your connection and try again.';

/** What names a request is carried out once, however often it comes. Within somebody's words its quotation marks would be marked. */
const namesRequest = (body: unknown): boolean => typeof body === 'string' && /"(?:requestId|clientMessageId)":"./.test(body);

const COVERED_MS = 500;
const held = new Map<string, Promise<[Response, string]>>();

/**
 * A page that waits for its person reads nothing until they are back: it would be answered for whoever is signed in instead. What is asked
 * again and again meanwhile goes once.
 */
async function answerOnceBack(path: string, question: Question = {}, ahead?: Promise<Response>): Promise<[Response, string]> {
  const { method = 'GET', signal } = question;
  if (method !== 'GET' || !isCovered()) return answerTo(path, question, ahead);
  const whenBack = async (): Promise<[Response, string]> => {
    while (isCovered() && !signal?.aborted) await pause(COVERED_MS);
    return answerTo(path, question);
  };
  if (signal) return whenBack();
  const answer = held.get(path) ?? whenBack().finally(() => held.delete(path));
  held.set(path, answer);
  return answer;
}

/** The whole answer. Whoever set a time of their own has it. */
async function answerTo(path: string, { goesAgain, ...options }: Question, ahead?: Promise<Response>): Promise<[Response, string]> {
  const { body, signal, method = 'GET' } = options;
  const size = body instanceof Blob ? body.size : typeof body === 'string' ? body.length : 0;
  if (signal || (body && !size)) {
    const response = await fetchAsOwner(path, options, ahead);
    return [response, await response.text()];
  }
  const ask = (until: AbortSignal, again: boolean): Promise<Response> =>
    fetchAsOwner(path, { ...options, ...(again && { cache: 'no-store' }), signal: until });
  const whenSilent = goesAgain ? 'give up' : method === 'GET' || namesRequest(body) ? 'ask again' : 'wait';
  const { response, bytes } = await wholeAnswer({ ask, size, whenSilent }, ahead && fetchAsOwner(path, options, ahead));
  return [response, new TextDecoder().decode(bytes)];
}

/**
 * A network that wants something of the person first sends its own page in the answer's place. A proxy whose server is gone says so with a
 * page, in plain words or not at all; the server itself refuses in JSON. With any other status a page is a refusal, such as of what is too large.
 */
export const isNoAnswer = (status: number, type: string | null): boolean =>
  status > 501 ? !type?.startsWith('application/json') : status < 300 && !!type?.startsWith('text/html');

/**
 * Sends a request and reads the whole answer. Without an answer, or with one that breaks
 * off, it fails as the browser's own request does, but in words for people. An answer that was asked for `ahead` is read instead.
 */
export async function readAnswer(path: string, options?: Question, ahead?: Promise<Response>): Promise<ServerAnswer> {
  try {
    const [{ ok, status, headers }, text] = await answerOnceBack(path, options, ahead);
    const data = recordIn(text);
    if (isNoAnswer(status, headers.get('Content-Type'))) throw new TypeError('Somebody else answered in place of the server');
    return { ok, status, data };
  } catch (failure) {
    // Whoever set a time for the answer knows the failure by its name. In Safari only the signal has it.
    const isLate = [failure, options?.signal?.reason].some((reason) => (reason as Error | undefined)?.name === 'TimeoutError');
    if (isLate || failure instanceof TypeError) noteLostLine();
    if (isLate) throw new DOMException(OUT_OF_REACH, 'TimeoutError');
    throw failure instanceof TypeError ? new TypeError(OUT_OF_REACH, { cause: failure }) : failure;
  }
}

/** A body that is no JSON counts as empty. */
export function recordIn(body: string): Record<string, unknown> {
  try {
    const answer: unknown = JSON.parse(body);
    return answer && typeof answer === 'object' ? (answer as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}
