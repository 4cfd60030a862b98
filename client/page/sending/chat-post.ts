// The one way in which a message gets into a chat, from whatever room or page. It goes once, however often it is sent: the server knows it
// by its id, and who presses again after a failure means the same one.
import type { ChatPost, SentAnswer } from '#messenger/rules/records.ts';
import { retry } from '../waiting/retry.ts';
import { requestIds, sendUntilHeard, soonHeard } from './request-ids.ts';

/** How the page at hand asks the server: `api`, or what stands for it on a page without the main client. */
type Ask = <Answer>(path: string, options: RequestInit) => Promise<Answer>;

interface Sending {
  /** Makes what takes a while, such as its files. Made once, whatever becomes of the answers. */
  make?(): Promise<Partial<ChatPost>>;
  /** What tells this message from others, where that is not what is posted. */
  wish?: unknown;
  /** Longer ones for what must not be given up. */
  waits?: Iterable<number>;
  /** The device keeps it until it has arrived: it is asked once, and the window may close. */
  isKept?: boolean;
}

const ids = requestIds();

export async function postChatMessage(
  ask: Ask,
  post: ChatPost,
  { make, wish = post, waits, isKept }: Sending = {},
): Promise<SentAnswer['message']> {
  const clientMessageId = post.clientMessageId ?? ids.of(wish);
  let whole: ChatPost | undefined;
  const send = async (): Promise<SentAnswer> => {
    whole ??= { ...post, ...(await make?.()), clientMessageId };
    const body = JSON.stringify(whole);
    return ask<SentAnswer>('/api/messages', { method: 'POST', body, signal: soonHeard(body.length) });
  };
  const { message } = await (isKept ? retry(send, { waits: [] }) : sendUntilHeard(send, waits));
  if (!post.clientMessageId) ids.taken(wish, clientMessageId);
  return message;
}
