// What he says when he speaks up by himself.

/** A letter that somebody asked this person to sign. */
export interface PendingCountersignature {
  id: string;
  fileName?: string;
  reason?: string;
  ownerName?: string;
}

/** A question that another member asked through their own assistant. */
export interface RelayedMessage {
  sender: string;
  body: string;
}
export interface RelayInbox {
  messages: RelayedMessage[];
}

export function waitingLine([letter, ...others]: readonly PendingCountersignature[]): string {
  const { fileName, reason, ownerName } = letter!;
  const extra = others.length > 0 ? ` (and ${others.length} more waiting)` : '';
  return `${ownerName || 'Someone'} sent you "${fileName || reason || 'a letter'}" to sign${extra}. Click me and I'll take you there.`;
}

export function relayedLine({ sender, body }: RelayedMessage, identityName: string): string {
  const [firstName] = identityName.trim().split(/\s+/);
  return `${firstName ? `Good day, ${firstName}. ` : ''}${sender} is asking: "${body}"`;
}
