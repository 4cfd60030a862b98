// What the answer to a send means for the person who pressed Send.
import type { SendResult } from './records.ts';

export type Judgement =
  | { done: true; notice: string }
  /** The message stays. `unconfirmed`: it must not be sent once more. */
  | { done: false; reason: string; unconfirmed?: boolean };

export const DELIVERY_UNCONFIRMED = 'Check Sent and the recipients before resending. Delivery is unconfirmed.';

/** Said before anything is sent: what was meant to be sealed never goes open. */
export const CANNOT_SEAL = 'Mail can’t be encrypted here yet. Take the tick at “Encrypted” away to send this message as it is.';

/** What is said when some or all of it has not left yet; nothing when all has. */
export function waitingNotice({ sent = 0, waiting = 0 }: SendResult): string | undefined {
  if (!waiting) return undefined;
  return sent ? `Message sent to ${sent} of ${sent + waiting}; for the others it waits in the Outbox` : 'Message waits in the Outbox';
}

export function judgeSend({
  sent = 0,
  accepted,
  waiting = 0,
  skipped,
  partial,
  failed = 0,
  results = [],
  auditRecorded,
}: SendResult): Judgement {
  if (!sent && skipped) return { done: false, reason: 'This exact message was already sent; duplicate delivery was stopped' };
  if (!sent && !accepted) return { done: false, reason: 'Delivery unconfirmed. Check Sent before resending.' };
  if (partial || failed) return { done: false, reason: `Sent to ${sent} recipient(s); ${failed} were not delivered. Draft kept.` };
  if (results.some(({ note }) => note)) {
    const reason = 'Message delivered, but delivery could not be fully recorded. Do not resend this message.';
    return { done: false, reason, unconfirmed: true };
  }
  const notice = waitingNotice({ sent, waiting });
  if (notice) return { done: true, notice };
  if (accepted) return { done: true, notice: 'Message sent' };
  const unrecorded = auditRecorded === false;
  return { done: true, notice: unrecorded ? 'Message sent; audit recording needs administrator attention' : 'Message sent and recorded' };
}
