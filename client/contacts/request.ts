import { api as ask } from '#page/api.ts';

/** A line can swallow a request. Without an end whoever saves a card would stand before "Saving…" for good, and could not reach their words. */
const ANSWERED_WITHIN_MS = 60_000;
/** Photographs come along with contacts from elsewhere. */
const LARGE_WITHIN_MS = 300_000;
const LARGE = 100_000;

/** `api` of the page, which gives up after a while. What is written is then sent again, as after a lost answer. */
export const api: typeof ask = (path, options = {}) => {
  const isLarge = typeof options.body === 'string' && options.body.length > LARGE;
  return ask(path, { signal: AbortSignal.timeout(isLarge ? LARGE_WITHIN_MS : ANSWERED_WITHIN_MS), ...options });
};
