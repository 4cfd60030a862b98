import { chat } from './given.ts';
import type { ChatIxoAssist, ChatIxoStatus, Samples } from './rules/records.ts';

const NOTHING: ChatIxoStatus = { text: false, listen: false, speak: false };
let asking: Promise<ChatIxoStatus> | undefined;

/** What the server can do, asked for once; after a failure the next caller asks again. */
export function serverStatus(): Promise<ChatIxoStatus> {
  asking ??= chat
    .api<Partial<ChatIxoStatus>>('/api/chat-ixo/status')
    .then((answer) => ({ ...NOTHING, ...answer }))
    .catch(() => {
      asking = undefined;
      return NOTHING;
    });
  return asking;
}

/** On a line that gives no answer nobody waits for good. */
export const ANSWER_MS = 60_000;
export const assist = <Answer>(question: ChatIxoAssist): Promise<Answer> =>
  chat.api<Answer>('/api/chat-ixo/assist', {
    method: 'POST',
    body: JSON.stringify(question),
    signal: AbortSignal.timeout(ANSWER_MS),
  });

const SAMPLES = 12;
/** Somebody's style shows in a page of theirs. */
const SAMPLE_LENGTH = 2000;

/** How both sides of the open conversation write. */
export function samples(): Samples {
  const { own, others } = chat.lastWords(SAMPLES);
  const beginnings = (texts: string[]): string[] => texts.map((text) => text.slice(0, SAMPLE_LENGTH));
  return { style: beginnings(own), heard: beginnings(others) };
}
