import { noteLostLine } from './bring-files.ts';
import { fetchAsOwner } from './page-owner.ts';
import { pause } from './pause.ts';
import { retry } from './retry.ts';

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

interface Question extends RequestInit {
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

/** A line can swallow a question. Without an end whoever waits for its answer would do so for good. */
const ANSWERED_WITHIN_MS = 60_000;
/** The line can also swallow the rest of an answer that has begun to come. A large one takes as long as its line needs. */
const SILENT_MS = 60_000;
/** Whatever is large needs longer on a poor line, so many characters each millisecond. */
const POOR_LINE = 2;

async function inTime<Result>(work: Promise<Result>, within: number): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new TypeError('No answer came')), within);
  });
  try {
    return await Promise.race([late, work]);
  } finally {
    clearTimeout(timer);
  }
}

async function wholeText({ body }: Response): Promise<string> {
  const reader = body?.getReader();
  const decoder = new TextDecoder();
  let text = '';
  try {
    for (let isWhole = !reader; !isWhole; ) {
      const { done, value } = await inTime(reader!.read(), SILENT_MS);
      text += decoder.decode(value, { stream: !done });
      isWhole = done;
    }
  } catch (failure) {
    void reader!.cancel().catch(() => {});
    throw failure;
  }
  return text;
}

/** So long a request of this size may be on its way. */
export const answeredWithin = (size: number): number => ANSWERED_WITHIN_MS + size / POOR_LINE;

/** After so long without a first sign a question counts as swallowed by the line. */
const ASKED_AGAIN_AFTER_MS = 10_000;

/** The answer, once it begins to come. Whoever set a time of their own has it. */
async function answered(path: string, { goesAgain, ...options }: Question = {}, ahead?: Promise<Response>): Promise<Response> {
  const { body, signal, method = 'GET' } = options;
  const size = body instanceof Blob ? body.size : typeof body === 'string' ? body.length : 0;
  if (signal || (body && !size)) return fetchAsOwner(path, options, ahead);
  const within = goesAgain ? ASKED_AGAIN_AFTER_MS + size / POOR_LINE : answeredWithin(size);
  const ask = async (early?: Promise<Response>): Promise<Response> => {
    const stop = new AbortController();
    try {
      return await inTime(fetchAsOwner(path, { ...options, signal: stop.signal }, early), within);
    } catch (failure) {
      stop.abort();
      throw failure;
    }
  };
  const first = ask(ahead);
  return method === 'GET' ? orAskedAgain(first, ask) : first;
}

/** What is only asked for is asked for a second time beside the first, and whichever answer comes first counts. */
async function orAskedAgain(first: Promise<Response>, again: () => Promise<Response>): Promise<Response> {
  const isSwallowed = await Promise.race([first.then(() => false), pause(ASKED_AGAIN_AFTER_MS).then(() => true)]);
  if (!isSwallowed) return first;
  return Promise.any([first, again()]).catch(({ errors }: AggregateError) => {
    throw errors[0];
  });
}

/**
 * Sends a request and reads the whole answer; a body that is no JSON counts as empty. Without an answer, or with one that breaks
 * off, it fails as the browser's own request does, but in words for people. An answer that was asked for `ahead` is read instead.
 */
export async function readAnswer(path: string, options?: Question, ahead?: Promise<Response>): Promise<ServerAnswer> {
  try {
    const response = await answered(path, options, ahead);
    const { ok, status, headers } = response;
    const data = record(await (options?.signal ? response.text() : wholeText(response)));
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
