import { ApiError, orReadAgain } from './ask-server.ts';

/** A large file takes its time on a slow line. Only one that has stopped coming is lost. */
const SILENT_MS = 60_000;

async function readFile(address: string, options: RequestInit, refused: string): Promise<Uint8Array<ArrayBuffer>> {
  const silence = new AbortController();
  const giveUp = (): void => silence.abort(new DOMException(`${refused}: the line was lost`, 'TimeoutError'));
  let waiting = setTimeout(giveUp, SILENT_MS);
  const hear = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, onwards) {
      clearTimeout(waiting);
      waiting = setTimeout(giveUp, SILENT_MS);
      onwards.enqueue(part);
    },
  });
  try {
    const signal = options.signal ? AbortSignal.any([options.signal, silence.signal]) : silence.signal;
    const answer = await fetch(address, { ...options, signal });
    if (!answer.ok) throw new ApiError(answer.status, {}, `${refused} (${answer.status})`);
    return new Uint8Array(await new Response(answer.body?.pipeThrough(hear)).arrayBuffer());
  } catch (failure) {
    // Not every browser fails with the reason.
    throw silence.signal.aborted ? silence.signal.reason : failure;
  } finally {
    clearTimeout(waiting);
  }
}

/** A file of the server, whole. What was lost on the line is asked for once more before anybody hears of it, as `api` does. */
export const fetchFile = (
  address: string,
  options: RequestInit = {},
  refused = 'The file could not be read',
): Promise<Uint8Array<ArrayBuffer>> => orReadAgain(options, () => readFile(address, options, refused));
