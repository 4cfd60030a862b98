// Sends a message over slow and unreliable lines: in small pieces, several at a time, each asked again until it is answered. What the
// server has is never sent again, and only its own refusal ends a send.
import { heardWithin } from '#page/rules/patience.ts';
import { bytesOf, isSameText, type LongBytes, type LongText } from './payload-text.ts';
import type { SendResult } from './records.ts';

interface Line {
  /** One request to the server. */
  api<Answer>(path: string, options: RequestInit): Promise<Answer>;
  /** Waits so many milliseconds, or until the device is online again. */
  wait(milliseconds: number): Promise<unknown>;
}

interface PieceUpload {
  payload: LongText;
  id: string;
  /** Bytes in a piece, as the server wants them. */
  piece: number;
  /** Where the pieces begin that the server has. */
  done: Set<number>;
}

const UPLOADS = '/api/mail/send/pieces';
const MINUTE = 60_000;
/** For these it is soon plain that the line has swallowed them. */
const SMALL = 60_000;
const pieceWithin = (size: number): number => (size < SMALL ? heardWithin(size) : 5 * MINUTE);
const WORKERS = 3;
/** How often one send may begin anew when the server lost what it had. */
const MOST_UPLOADS = 3;
const LONGEST_WAIT = 30_000;

const BUSY = new Set([408, 429, 502, 503, 504]);

/** No answer, or one of something on the way that says nothing of its own. */
function isDroppedLine(failure: unknown): boolean {
  const { status, payload } = (failure ?? {}) as { status?: number; payload?: { error?: unknown } };
  return status === undefined || (BUSY.has(status) && !payload?.error);
}

/** The server no longer has an upload, or not all of it. */
const isUploadLost = (refusal: unknown): boolean => [404, 409].includes((refusal as { status?: number }).status ?? 0);

export interface PieceSender<Answer = SendResult> {
  /** Resolves with the answer to the whole, or fails with the server's refusal. */
  sendInPieces(payload: LongText): Promise<Answer>;
  /** Forgets what was uploaded. Until then the same message goes on where it stopped. */
  forget(): void;
}

/** A draft may arrive twice. One that gets no answer fails: it is saved again when somebody needs it. */
export function pieceSender<Answer = SendResult>({ api, wait }: Line, { isDraft = false } = {}): PieceSender<Answer> {
  /** Asked once the pieces are there. */
  const whole = isDraft ? '/api/mail/draft' : '/api/mail/send';
  let upload: PieceUpload | undefined;

  async function untilAnswered<Answer>(ask: () => Promise<Answer>, stopped?: AbortSignal): Promise<Answer> {
    for (let attempt = 1; ; attempt += 1) {
      try {
        return await ask();
      } catch (failure) {
        if (stopped?.aborted || !isDroppedLine(failure)) throw failure;
        if (isDraft) throw new TypeError('The server did not answer.', { cause: failure });
      }
      await wait(Math.min(LONGEST_WAIT, attempt * 2000));
      stopped?.throwIfAborted();
    }
  }

  function post<Answer>(path: string, body: object, timeout: number, stopped = new AbortController().signal): Promise<Answer> {
    const ask = () =>
      api<Answer>(path, { method: 'POST', body: JSON.stringify(body), signal: AbortSignal.any([stopped, AbortSignal.timeout(timeout)]) });
    return untilAnswered(ask, stopped);
  }

  /** The server may take minutes to hand a mail on, and a line can swallow the question: it goes again beside the first, for the same answer. */
  async function askForWhole(pieces: string): Promise<Answer> {
    const over = new AbortController();
    const first = post<Answer>(whole, { pieces }, (isDraft ? 1 : 10) * MINUTE, over.signal);
    const again = (): Promise<Answer> =>
      over.signal.aborted
        ? first
        : post<Answer>(whole, { pieces }, heardWithin(0), over.signal).catch((refusal) => {
            // The first may have taken it. Sent up anew, a mail could go twice.
            if (isDroppedLine(refusal) || (isUploadLost(refusal) && !isDraft)) return first;
            throw refusal;
          });
    try {
      return await Promise.race([first, wait(heardWithin(0)).then(again, () => first)]);
    } finally {
      over.abort();
    }
  }

  async function uploadPieces(payload: LongText, bytes: LongBytes): Promise<string> {
    if (!upload || !isSameText(upload.payload, payload)) {
      upload = undefined;
      const { id, piece } = await post<{ id: string; piece: number }>(UPLOADS, { size: bytes.size }, heardWithin(0));
      if (!(Number.isInteger(piece) && piece > 0)) throw new Error('The server did not say how to send this message. Please try again.');
      upload = { payload, id, piece, done: new Set() };
    }
    const { id, piece, done } = upload;
    const left: number[] = [];
    for (let offset = 0; offset < bytes.size; offset += piece) if (!done.has(offset)) left.push(offset);

    const stop = new AbortController();
    const work = async (): Promise<void> => {
      while (left.length > 0 && !stop.signal.aborted) {
        const offset = left.shift()!;
        const put = () =>
          api(`${UPLOADS}/${encodeURIComponent(id)}?offset=${offset}`, {
            method: 'PUT',
            headers: { 'Content-Type': 'application/octet-stream' },
            body: bytes.slice(offset, offset + piece),
            signal: AbortSignal.any([stop.signal, AbortSignal.timeout(pieceWithin(Math.min(piece, bytes.size)))]),
          });
        try {
          await untilAnswered(put, stop.signal);
          done.add(offset);
        } catch (refusal) {
          // The first refusal ends the other pieces as well, and is the one that counts.
          stop.abort(refusal);
        }
      }
    };
    await Promise.all(Array.from({ length: Math.min(WORKERS, left.length) }, work));
    stop.signal.throwIfAborted();
    return id;
  }

  return {
    async sendInPieces(payload) {
      const bytes = bytesOf(payload);
      for (let uploads = 1; ; uploads += 1) {
        try {
          const pieces = await uploadPieces(payload, bytes);
          const answer = await askForWhole(pieces);
          upload = undefined;
          return answer;
        } catch (refusal) {
          if (!isUploadLost(refusal) || uploads >= MOST_UPLOADS) throw refusal;
          upload = undefined;
        }
      }
    },
    forget() {
      upload = undefined;
    },
  };
}
