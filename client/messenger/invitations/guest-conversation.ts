import { renderTeamMessages } from '../conversation/read.ts';
import { guestMessages } from '../rules/invitations.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';

/** Shows the invitations that this mailbox sent to somebody outside the platform. */
export async function showGuestConversation(entry: ChatEntry): Promise<void> {
  const { identity, profile } = state;
  const sender = { senderId: identity?.id ?? '', senderProfileId: profile, sender: identity?.name ?? '' };
  await renderTeamMessages(guestMessages(state.meetingInvitations.values(), entry, sender));
}
