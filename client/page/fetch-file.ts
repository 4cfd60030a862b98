import { ApiError, READ_AGAIN_MS } from './api.ts';
import { retry } from './retry.ts';

/** A file of the server, whole. What was lost on the line is asked for once more before anybody hears of it, as `api` does. */
export function fetchFile(
  address: string,
  options: RequestInit = {},
  refused = 'The file could not be read',
): Promise<Uint8Array<ArrayBuffer>> {
  const read = async (): Promise<Uint8Array<ArrayBuffer>> => {
    const answer = await fetch(address, options);
    if (!answer.ok) throw new ApiError(answer.status, {}, `${refused} (${answer.status})`);
    return new Uint8Array(await answer.arrayBuffer());
  };
  return retry(read, { waits: READ_AGAIN_MS, signal: options.signal ?? undefined });
}
