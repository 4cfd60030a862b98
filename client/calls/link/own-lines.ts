// One's own lines in a call's chat. They go one after the other, for the second may take back the first, and stand in the list from the
// press on. What cannot be sent comes back into the field.
import { newId } from '#page/rules/new-id.ts';
import { callTextKey, type RetriedText, transmit } from '../rules/transmit.ts';
import type { Mesh } from './mesh.ts';

const TIMEOUT = 6000;

interface LinesClient {
  field(): HTMLInputElement;
  /** Puts the line into the list. */
  show(text: string): HTMLElement;
  send(line: { participantId: string; text: string; requestId: string }, signal: AbortSignal): Promise<unknown>;
  arrived?(text: string): void;
  failed(words: string): void;
}

interface OwnLines {
  /** Sends what stands in the field. */
  send(mesh: Mesh): void;
  /** Those on their way, by their request ids. */
  waiting(): [string, string][];
  /** Shows those that an earlier page had on their way. */
  takeOver(lines: readonly [string, string][]): void;
  sendWaiting(mesh: Mesh): void;
}

export function ownLines({ field, show, send, arrived, failed }: LinesClient): OwnLines {
  const retried: RetriedText = {};
  const waiting = new Map<string, { text: string; node: HTMLElement }>();
  let before: Promise<unknown> = Promise.resolve();
  /** Stands at the beginning of the field, in the order in which it was written. */
  let givenBack = '';

  function wait(requestId: string, text: string): void {
    const node = show(text);
    node.classList.add('is-waiting');
    waiting.set(requestId, { text, node });
  }

  function giveBack(text: string): void {
    const { value } = field();
    const first = givenBack && value.startsWith(givenBack) ? givenBack : '';
    givenBack = first ? `${first} ${text}` : text;
    field().value = [givenBack, value.slice(first.length).trimStart()].filter(Boolean).join(' ');
  }

  async function deliver(mesh: Mesh, requestId: string): Promise<void> {
    const line = waiting.get(requestId);
    if (!line || mesh.isOver) return;
    const { text, node } = line;
    const { participantId } = mesh;
    retried.chatRetry = { participantId, text, id: requestId };
    try {
      await transmit(
        (id) => send({ participantId, text, requestId: id }, AbortSignal.timeout(TIMEOUT)),
        () => !mesh.isOver,
        { requestId },
      );
      retried.chatRetry = undefined;
      waiting.delete(requestId);
      node.classList.remove('is-waiting');
      arrived?.(text);
    } catch (failure) {
      // With the call its lines are gone, or wait for the page that takes this one's place.
      if (mesh.isOver) return;
      waiting.delete(requestId);
      node.remove();
      giveBack(text);
      failed((failure as Error).message);
    }
  }

  const deliverNext = (mesh: Mesh, requestId: string): void => {
    before = before.then(() => deliver(mesh, requestId));
  };

  return {
    send(mesh) {
      const text = field().value.trim();
      if (!text) return;
      field().value = '';
      givenBack = '';
      const requestId = callTextKey(retried, mesh.participantId, text);
      // The same words once more, while the first are still on their way, are another line.
      const id = waiting.has(requestId) ? newId() : requestId;
      wait(id, text);
      deliverNext(mesh, id);
    },
    waiting: () => [...waiting].map(([id, { text }]) => [id, text]),
    takeOver(lines) {
      for (const [id, text] of lines) wait(id, text);
    },
    sendWaiting(mesh) {
      for (const id of waiting.keys()) deliverNext(mesh, id);
    },
  };
}
