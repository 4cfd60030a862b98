// The invitation to the shared card terminal that `pos-invitation.ts` has prepared in the writing box.
import { $ } from '../dom.ts';
import { state } from '../state.ts';

/** Where the shared card terminal stands. */
export const POS_DEMO = `${location.origin}/pos-demo`;

/**
 * The writing box holds the prepared invitation. What is written belongs to its chat, so that other chats go on as usual, unless it was
 * carried there.
 */
export const isPosDemo = (target: string): boolean =>
  !!state.posDemoInvitation && (state.posDemoInvitationTarget === target || $('#teamMessageBody').value.includes(POS_DEMO));

/** Keeps the prepared invitation for a conversation; without one there is none any more. */
export function offerPosDemo(target: string | undefined): void {
  state.posDemoInvitation = target !== undefined;
  state.posDemoInvitationTarget = target;
}
