import { newId } from './rules/new-id.ts';

/**
 * Gives a body its request id and keeps it until the server has taken that body, so that a repeated request is carried out once.
 * A changed body gets a new id.
 */
export function requestIds(makeId = newId): { of(body: unknown): string; taken(body: unknown): void } {
  const waiting = new Map<string, string>();
  const key = (body: unknown): string => (typeof body === 'string' ? body : JSON.stringify(body));
  return {
    of(body) {
      const text = key(body);
      const id = waiting.get(text) ?? makeId();
      waiting.set(text, id);
      return id;
    },
    taken: (body) => void waiting.delete(key(body)),
  };
}
