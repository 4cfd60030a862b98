// Sends to the server what it lacks of the steps: a moment after the last letter, and again until it has it.
import { newId } from '#page/rules/new-id.ts';
import { confirmed, type RegisterDraftEntry, withSave } from '../rules/drafts.ts';
import type { KeptSteps } from './kept-steps.ts';
import { saveDraft } from './server-drafts.ts';

const PAUSE = 600;
const AGAIN = 15_000;

interface Told {
  /** The server has taken a save. The entry is still dirty where somebody typed meanwhile. */
  saved(key: string, entry: RegisterDraftEntry): void;
  failed(key: string, why: string): void;
}

interface Sending {
  flush(): Promise<void>;
  flushSoon(): void;
}

export function sendSteps(steps: KeptSteps, { saved, failed }: Told): Sending {
  const { imported, busy } = steps;
  let waiting: ReturnType<typeof setTimeout> | undefined;

  async function flush(): Promise<void> {
    for (const key of Object.keys(steps.entries)) {
      const entry = steps.entries[key]!;
      // What another window typed is sent from here only as the very save that it made.
      const isTheirs = imported.has(key) && !entry.pending;
      if (entry.dirty && !entry.conflict && !busy.has(key) && !isTheirs) await send(key);
    }
  }

  async function send(key: string): Promise<void> {
    busy.add(key);
    const sent = withSave(steps.entries[key]!, newId());
    steps.change(key, sent);
    /** Typed while it was on its way. */
    let isNewer = false;
    try {
      const { draft } = await saveDraft(steps.owner, sent.pending.body);
      const entry = confirmed(steps.entries[key]!, sent.pending.version, draft);
      steps.change(key, entry);
      saved(key, entry);
      isNewer = entry.dirty;
    } catch (failure) {
      const { message, status } = failure as Error & { status?: number };
      if (status === 409) steps.change(key, { ...steps.entries[key]!, conflict: true });
      failed(key, message);
    } finally {
      busy.delete(key);
    }
    if (isNewer) await flush();
  }

  addEventListener('online', () => void flush());
  setInterval(() => void flush(), AGAIN);
  return {
    flush,
    flushSoon() {
      clearTimeout(waiting);
      waiting = setTimeout(() => void flush(), PAUSE);
    },
  };
}
