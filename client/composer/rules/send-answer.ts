// What the answer to a send means for the person who pressed Send.
import type { Recipients } from './recipients.ts';
import type { SendResult } from './records.ts';

export type Judgement =
  | { done: true; notice: string }
  /** The message stays. `unconfirmed`: it must not be sent once more. `reached`: who has it already. */
  | { done: false; reason: string; unconfirmed?: boolean; reached?: string[] };

export const DELIVERY_UNCONFIRMED = 'Check Sent and the recipients before resending. Delivery is unconfirmed.';

/** Said before anything is sent: what was meant to be sealed never goes open. */
export const CANNOT_SEAL = 'Mail can’t be encrypted here yet. Take the tick at “Encrypted” away to send this message as it is.';

/** The refusal's code where somebody else has sent a message's draft. Once its writer knows, the next press sends it. */
export const DRAFT_SENT = 'DRAFT_SENT';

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
  refused = [],
  results = [],
  auditRecorded,
}: SendResult): Judgement {
  if (!sent && skipped) return { done: false, reason: 'This exact message was already sent; duplicate delivery was stopped' };
  if (!sent && !accepted) return { done: false, reason: 'Delivery unconfirmed. Check Sent before resending.' };
  if (partial || failed) {
    const missed = refused.length > 0 ? `not delivered to ${refused.join(', ')}` : `${failed} were not delivered`;
    const parts = [`Sent to ${sent} recipient(s)`, ...(waiting ? [`for ${waiting} it waits in the Outbox`] : []), missed];
    return { done: false, reason: `${parts.join('; ')}. Draft kept.`, reached: results.map(({ recipient }) => recipient) };
  }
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

/** Whom a message still has to reach. Somebody stands in To as long as there is anybody; a blind copy's other recipients stay hidden. */
export function withoutReached({ to, cc, bcc }: Recipients, reached: readonly string[]): Recipients {
  const has = new Set(reached.map((address) => address.toLowerCase()));
  const [first, copies, blind] = [to, cc, bcc].map((field) => field.filter((address) => !has.has(address.toLowerCase())));
  if (first!.length > 0) return { to: first!, cc: copies!, bcc: blind! };
  if (copies!.length > 0) return { to: copies!, cc: [], bcc: blind! };
  return { to: blind!.slice(0, 1), cc: [], bcc: blind!.slice(1) };
}
