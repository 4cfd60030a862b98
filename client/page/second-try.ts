import { retry, waitsWithoutEnd } from './retry.ts';

/** Its first byte is there, or the server has said that it won't be. */
async function isAnswered(address: string): Promise<void> {
  const { body, status } = await fetch(address, { headers: { Range: 'bytes=0-0' } });
  void body?.cancel();
  if (status >= 500) throw Object.assign(new Error(), { status });
}

/**
 * For the errors of a picture, film or sound. Browsers say the same of a line that was lost as of what they can't show, so at the first
 * error it is loaded `again` once the server answers, and only the second one counts. `address` says what is wanted by then.
 */
export function secondTry(address: () => string, { again, failed }: { again(): void; failed(): void }): () => Promise<void> {
  let tried = '';
  return async () => {
    const wanted = address();
    if (tried === wanted || !/^(?:https?:)?\//.test(wanted)) {
      failed();
      return;
    }
    tried = wanted;
    await retry(() => isAnswered(wanted), { waits: waitsWithoutEnd() }).catch(() => {});
    if (address() === wanted) again();
  };
}
