// Texts on their way: kept on the device until the server has stored them, and sent one after the other in the order written.

import { retryable, statusOf } from '#calls/rules/transmit.ts';
import { newId } from '#page/rules/new-id.ts';
import { ANOTHERS_WORDS, outboxPrefix } from './outbox-keys.ts';

export interface OutboxRow<Message> {
  owner: string;
  /** The same on every try, so that the server stores the text once. */
  id: string;
  order: number;
  message: Message;
  /** Why the server refused it. Such a row waits for the person and holds nothing back. */
  error?: string;
}

const DAY_MS = 24 * 3_600_000;
/** What was written so long ago may no longer be meant: it goes only when its writer says so. */
export const isPast = (writtenAt: number, now = Date.now()): boolean => now - writtenAt > DAY_MS;

/** What of a browser's storage the outbox uses. */
export interface RowStorage {
  readonly length: number;
  key(index: number): string | null;
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

interface OutboxOptions<Message> {
  /** Absent where the browser keeps it closed; texts are then sent at once. */
  storage?: RowStorage;
  /** Whose texts are written and sent now; empty while nobody's are. */
  owner(): string;
  /** The text is delivered once the answer holds the stored message. */
  send(message: Message, id: string): Promise<{ message?: { id?: string } }>;
  changed(): void;
  online?(): boolean;
  random?(): number;
  /** Several pages can share the storage: does the work while none of the others does theirs. */
  alone?(work: () => Promise<void>): Promise<void>;
}

export interface TextOutbox<Message> {
  /** The owner's texts, oldest first. */
  items(owner?: string): OutboxRow<Message>[];
  /** Takes a text; rejects, in words for the person, when it cannot. */
  enqueue(message: Message): Promise<void>;
  retry(row: OutboxRow<Message>): void;
  remove(row: OutboxRow<Message>): void;
  /** Sends what waits. Never rejects. */
  flush(): Promise<void>;
  /** A failed text is tried again in a while. */
  isWaiting(): boolean;
}

const MOST_ROWS = 100;
const CLOSED_STORAGE = new Set(['QuotaExceededError', 'NS_ERROR_DOM_QUOTA_REACHED', 'SecurityError']);

export function textOutbox<Message>({
  storage,
  owner,
  send,
  changed,
  online = () => true,
  random = Math.random,
  alone = (work) => work(),
}: OutboxOptions<Message>): TextOutbox<Message> {
  let isFlushing = false;
  let backOff: ReturnType<typeof setTimeout> | undefined;
  let failures = 0;
  /** A text that was sent without being kept, until it arrives. */
  let direct: { key: string; id: string } | undefined;

  const keyOf = (row: OutboxRow<Message>): string => outboxPrefix(row.owner) + row.id;
  const put = (row: OutboxRow<Message>): void => storage?.setItem(keyOf(row), JSON.stringify(row));

  function items(of = owner()): OutboxRow<Message>[] {
    if (!storage || !of) return [];
    const prefix = outboxPrefix(of);
    const found: OutboxRow<Message>[] = [];
    for (let index = 0; index < storage.length; index += 1) {
      const key = storage.key(index);
      const row = key?.startsWith(prefix) && readRow<Message>(storage.getItem(key));
      if (row && row.owner === of) found.push(row);
    }
    return found.sort((one, other) => one.order - other.order);
  }

  async function deliver(message: Message, id: string): Promise<void> {
    const answer = await send(message, id);
    if (!answer?.message?.id) throw new Error('Waiting for a delivery acknowledgement.');
  }

  /** False where nothing can be kept. */
  function keep(of: string, id: string, message: Message): boolean {
    if (!storage) return false;
    try {
      const waiting = items(of);
      if (waiting.length >= MOST_ROWS) throw new Error('The outbox is full. Reconnect to send the queued messages.');
      put({ owner: of, id, order: Math.max(Date.now(), (waiting.at(-1)?.order ?? 0) + 1), message });
      return true;
    } catch (failure) {
      if (CLOSED_STORAGE.has((failure as Error).name)) return false;
      throw failure;
    }
  }

  async function enqueue(message: Message): Promise<void> {
    const of = owner();
    if (!of) throw new Error('Open your mailbox to send this message.');
    const key = JSON.stringify([of, message]);
    const id = direct?.key === key ? direct.id : newId();
    const isKept = keep(of, id, message);
    if (!isKept) {
      if (!online()) throw new Error('Reconnect to send this draft.');
      direct = { key, id };
      await deliver(message, id);
    }
    if (direct?.id === id) direct = undefined;
    if (isKept) {
      changed();
      void flush();
    }
  }

  async function flush(): Promise<void> {
    const of = owner();
    if (isFlushing || !of || !online()) return;
    isFlushing = true;
    clearTimeout(backOff);
    backOff = undefined;
    try {
      await alone(async () => {
        for (const row of items(of)) {
          if (row.error || isPast(row.order)) continue;
          if (owner() !== of || !online()) break;
          if (!(await sent(row))) break;
          changed();
        }
      });
    } catch {
      // The storage was closed or is full; it may open again.
      tryLater();
    } finally {
      isFlushing = false;
    }
    if (!backOff && hasMore()) setTimeout(flush);
  }

  /** False when the row, and all after it, must wait. */
  async function sent(row: OutboxRow<Message>): Promise<boolean> {
    try {
      await deliver(row.message, row.id);
    } catch (failure) {
      if (retryable(failure) || waitsForPerson(failure)) {
        tryLater();
        return false;
      }
      // Another page may have sent it, or its writer taken it back, meanwhile.
      if (storage?.getItem(keyOf(row))) put({ ...row, error: (failure as Error).message });
      return true;
    }
    storage?.removeItem(keyOf(row));
    failures = 0;
    return true;
  }

  function tryLater(): void {
    failures = Math.min(6, failures + 1);
    backOff = setTimeout(flush, 500 * 2 ** failures + random() * 300);
  }

  function hasMore(): boolean {
    try {
      return online() && items().some(({ error, order }) => !error && !isPast(order));
    } catch {
      return false;
    }
  }

  return {
    items,
    enqueue,
    flush,
    isWaiting: () => backOff !== undefined,
    retry({ error: _, ...row }) {
      if (row.owner !== owner()) return;
      put(isPast(row.order) ? { ...row, order: Date.now() } : row);
      changed();
      void flush();
    },
    remove(row) {
      if (row.owner !== owner()) return;
      storage?.removeItem(keyOf(row));
      changed();
    },
  };
}

/** Signed out, or with somebody else signed in, is no refusal: the text goes once its person is back. */
export const waitsForPerson = (failure: unknown): boolean =>
  [401, 412].includes(statusOf(failure) ?? 0) || (failure as { code?: string }).code === ANOTHERS_WORDS;

export function readRow<Message>(kept: string | null): OutboxRow<Message> | undefined {
  try {
    const row = JSON.parse(kept ?? '') as OutboxRow<Message> | null;
    return row?.id && row.message ? row : undefined;
  } catch {
    return undefined;
  }
}
