// A request whose answer was lost comes again with the same request id. It is carried out once, and answered each time.
import { ANSWERS_KEPT_MS } from '#page/rules/request-life.ts';
import { type Database, inOneStep, row, rows, run } from '../data/database.ts';
import type { Asked, Platform } from '../platform.ts';

export const answeredRequests = {
  name: 'answered-requests',
  tables: [
    `create table answered_requests (person text not null, request text not null, answer text not null, answered_at integer not null, primary key (person, request));
     create index answered_requests_by_age on answered_requests (answered_at);`,
  ],
};

/**
 * Does `work` for the first request with this id, and gives its answer to all of them. What it changes is kept together with the
 * answer, or nothing is: so it waits for nothing, and does not happen when it refuses. Without an id every request counts for itself.
 */
export function once<Answer>(asked: Asked, { database }: Platform, requestId: string, work: () => Answer): Answer {
  if (!requestId) return inOneStep(database, work);
  const person = asked.get('person')?.id ?? '';
  const request = `${asked.req.method} ${asked.req.path} ${requestId}`;
  return inOneStep(database, () => {
    const before = row<{ answer: string }>(
      database,
      'select answer from answered_requests where person = ? and request = ?',
      person,
      request,
    );
    if (before) return (before.answer ? JSON.parse(before.answer) : undefined) as Answer;
    const answer = work();
    const now = Date.now();
    run(database, 'delete from answered_requests where answered_at < ?', now - ANSWERS_KEPT_MS);
    run(database, 'insert into answered_requests values (?, ?, ?, ?)', person, request, JSON.stringify(answer) ?? '', now);
    return answer;
  });
}

/** Whoever sent more since then has long heard of the others. */
const TOLD = 200;

/**
 * What came of the requests that a person sent to addresses under `path`, by their ids, as long as they are known. A page whose answer was
 * lost learns it so, and knows that the next press is meant as another.
 */
export function answeredBefore<Answer>(database: Database, person: string, path: string): Record<string, Answer | null> {
  const answered = rows<{ request: string; answer: string }>(
    database,
    `select request, answer from answered_requests where person = ? and request >= ? and request < ? and answered_at > ?
     order by answered_at desc limit ?`,
    ...[person, `POST ${path}`, `POST ${path}\uFFFF`, Date.now() - ANSWERS_KEPT_MS, TOLD],
  );
  return Object.fromEntries(
    answered.map(({ request, answer }) => [request.slice(request.lastIndexOf(' ') + 1), answer ? (JSON.parse(answer) as Answer) : null]),
  );
}
