// What a member sent without an answer may have been carried out all the same: their account tells.
import { askServer } from '#page/asking/ask-server.ts';
import type { XchgMember } from './rules/records.ts';

/** A press waits for it, so a line that swallows it is soon given up. */
export const answeredEarlier = async (): Promise<XchgMember['answered']> =>
  (await askServer<XchgMember>('/marketplace/api/xchg/me', { goesAgain: true, otherwise: 'The exchange is not available' })).answered;
