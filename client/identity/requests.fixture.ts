import { vi } from 'vitest';

interface Posted {
  path: string;
  body: Record<string, unknown>;
}
type Answer = { status?: number; body?: unknown } | 'lost' | Promise<{ status?: number; body?: unknown }>;

/** Answers the page's requests in the order given for each path, and notes what was sent. */
export function answerRequests(answers: Record<string, Answer[]>): Posted[] {
  const posted: Posted[] = [];
  vi.stubGlobal('fetch', async (path: string, { body, signal }: { body: string; signal?: AbortSignal }) => {
    posted.push({ path, body: JSON.parse(body) });
    const answer = await answers[path]?.shift();
    signal?.throwIfAborted();
    if (!answer) throw new Error(`Nobody expected another request of ${path}`);
    if (answer === 'lost') throw new TypeError('Failed to fetch');
    const text = typeof answer.body === 'string' ? answer.body : JSON.stringify(answer.body ?? {});
    const status = answer.status ?? 200;
    const type = typeof answer.body === 'string' ? 'text/html' : 'application/json';
    return { ok: status < 300, status, headers: new Headers({ 'Content-Type': type }), text: async () => text };
  });
  return posted;
}
