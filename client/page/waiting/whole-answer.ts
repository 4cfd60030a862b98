// A line can swallow a question, or the rest of an answer that has begun to come. Without an end whoever waits for it would do so for good.
import { answeredWithin, HEARD_WITHIN_MS, heardWithin, SILENT_MS } from '../rules/patience.ts';

interface Whole {
  response: Response;
  bytes: Uint8Array<ArrayBuffer>;
}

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

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((size, { length }) => size + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

interface Question {
  /** `again` beside the first: browsers let it wait for the answer to an equal one, unless it does without their cache. */
  ask(signal: AbortSignal, again: boolean): Promise<Response>;
  /** Of what is sent with it. */
  size?: number;
  /**
   * What becomes of it after ten seconds without a sign. `ask again`: it goes a second time, and whichever answer is whole first counts; for
   * what changes nothing, or what the server knows again. `give up`: its sender sends it again. `wait`: it might be carried out twice, and has
   * a minute.
   */
  whenSilent: 'ask again' | 'give up' | 'wait';
}

/** An answer that was asked for `ahead` is read first. */
export async function wholeAnswer({ ask, size = 0, whenSilent }: Question, ahead?: Promise<Response>): Promise<Whole> {
  const over = new AbortController();
  let isSilent = (): void => {};
  const silence = new Promise<undefined>((tell) => {
    isSilent = () => tell(undefined);
  });
  let timer = setTimeout(isSilent, heardWithin(size));
  const read = async (asked: Promise<Response>): Promise<Whole> => {
    const response = await inTime(asked, (whenSilent === 'give up' ? heardWithin : answeredWithin)(size));
    const body = response.body?.getReader();
    const parts: Uint8Array[] = [];
    for (let isWhole = !body; !isWhole; ) {
      clearTimeout(timer);
      timer = setTimeout(isSilent, HEARD_WITHIN_MS);
      const { done, value } = await inTime(body!.read(), SILENT_MS);
      if (value) parts.push(value);
      isWhole = done;
    }
    return { response, bytes: joined(parts) };
  };
  try {
    const first = read(ahead ?? ask(over.signal, false));
    if (whenSilent !== 'ask again') return await first;
    return (await Promise.race([first, silence])) ?? (await Promise.any([first, read(ask(over.signal, true))]));
  } catch (failure) {
    throw failure instanceof AggregateError ? failure.errors[0] : failure;
  } finally {
    clearTimeout(timer);
    // What is still on its way is wanted no more.
    over.abort();
  }
}

/** Whether a page or file answers, and how. Nothing at all means that the line is gone. */
export const headOf = (address: string): Promise<Response | undefined> =>
  wholeAnswer({ ask: (signal) => fetch(address, { method: 'HEAD', cache: 'no-store', signal }), whenSilent: 'ask again' }).then(
    ({ response }) => response,
    () => undefined,
  );
