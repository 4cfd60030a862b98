import type { MailAttachment } from '#mail/services.ts';
import { withoutTurns } from '#page/drawing/format.ts';
import type { ReceivedAttachment } from './rules/attachment-url.ts';

export function receivedAttachments(
  items: readonly MailAttachment[] | undefined,
  message: { id: string; profile?: string },
  activeProfile: string,
): ReceivedAttachment[] {
  return (items ?? []).map((item) => ({
    ...item,
    name: withoutTurns(item.name),
    message: message.id,
    profile: message.profile || activeProfile,
  }));
}
