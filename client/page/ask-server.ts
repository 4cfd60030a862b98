export interface ServerAnswer {
  ok: boolean;
  status: number;
  data: Record<string, unknown>;
}

const OUT_OF_REACH = 'The service could not be reached. Check your connection and try again.';

/**
 * Sends a request and reads the whole answer; a body that is no JSON counts as empty. Without an answer, or with one that breaks
 * off, it fails as the browser's own request does, but in words for people.
 */
export async function askServer(path: string, options?: RequestInit): Promise<ServerAnswer> {
  try {
    const response = await fetch(path, options);
    const { ok, status, headers } = response;
    const data = record(await response.text());
    // A network that wants something of the person first sends its own page in the answer's place. Nothing was done then.
    if (ok && headers.get('Content-Type')?.startsWith('text/html')) throw new TypeError('A page came in place of the answer');
    return { ok, status, data };
  } catch (failure) {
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
