import { wholeAnswer } from '../waiting/whole-answer.ts';
import { ApiError, orReadAgain } from './ask-server.ts';

async function readFile(address: string, options: RequestInit, refused: string): Promise<Blob> {
  const { signal, cache } = options;
  const ask = (until: AbortSignal, again: boolean): Promise<Response> =>
    fetch(address, { ...options, cache: again ? 'reload' : cache, signal: signal ? AbortSignal.any([signal, until]) : until });
  const { response, bytes } = await wholeAnswer({ ask, whenSilent: 'ask again' }).catch((cause: Error) => {
    throw cause instanceof TypeError ? new TypeError(`${refused}: the line was lost`, { cause }) : cause;
  });
  if (!response.ok) throw new ApiError(response.status, {}, `${refused} (${response.status})`);
  return new Blob([bytes], { type: response.headers.get('Content-Type') ?? '' });
}

/** A file of the server, whole. What was lost on the line is asked for once more before anybody hears of it, as `api` does. */
export const fetchBlob = (address: string, options: RequestInit = {}, refused = 'The file could not be read'): Promise<Blob> =>
  orReadAgain(options, () => readFile(address, options, refused));

export const fetchFile = async (...asked: Parameters<typeof fetchBlob>): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await (await fetchBlob(...asked)).arrayBuffer());
