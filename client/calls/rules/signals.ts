// The signals by which two devices in a call find each other. The server delivers each until it hears that it was handled.

export interface ReceivedSignal {
  id: string | number;
  from: string;
  type: 'offer' | 'answer' | 'candidate' | 'chat';
  payload: unknown;
}

const MOST_ACKNOWLEDGED = 40;

interface CallReceipts {
  /** What a poll's query says about signals that were handled. */
  query(): string;
  /** Handles the signals that are new, one after the other. What could not be handled is delivered, and handled, again. */
  receive<Signal extends Pick<ReceivedSignal, 'id'>>(
    signals: readonly Signal[],
    handle: (signal: Signal) => Promise<unknown>,
  ): Promise<void>;
}

export function callReceipts(): CallReceipts {
  const handled = new Set<string | number>();
  return {
    query: () => `&delivery=ack&ack=${[...handled].slice(0, MOST_ACKNOWLEDGED).join(',')}`,
    async receive(signals, handle) {
      const delivered = new Set(signals.map(({ id }) => id));
      for (const id of handled) if (!delivered.has(id)) handled.delete(id);
      for (const signal of signals) {
        if (handled.has(signal.id)) continue;
        try {
          await handle(signal);
          handled.add(signal.id);
        } catch {
          // It stays unacknowledged and comes again with the next poll.
        }
      }
    },
  };
}

/** Applies the candidates that came before the connection could take them. One that it refuses as outdated is left out. */
export async function drainIceCandidates<Candidate>(
  connection: { addIceCandidate(candidate: Candidate): Promise<unknown> },
  waiting: Candidate[],
): Promise<void> {
  while (waiting.length > 0) {
    try {
      await connection.addIceCandidate(waiting[0]!);
    } catch (failure) {
      if ((failure as Error | undefined)?.name !== 'OperationError') throw failure;
    }
    waiting.shift();
  }
}
