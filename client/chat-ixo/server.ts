import { chat } from './given.ts';
import type { ChatIxoStatus, Samples } from './rules/records.ts';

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

const SAMPLES = 12;

/** How both sides of the open conversation write. */
export function samples(): Samples {
  const { own, others } = chat.lastWords(SAMPLES);
  return { style: own, heard: others };
}
