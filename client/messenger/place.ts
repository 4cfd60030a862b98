import { isKeptConversation } from './rules/conversations.ts';
import { state } from './state.ts';

/** The conversation that a piece of work began with. Take it once, at the press, and use only this: uploads outlast a change of chat. */
export interface ChatPlace {
  readonly profile: string;
  /** Empty while no conversation is open that the server keeps. */
  readonly target: string;
  /** The person who works. */
  readonly identity: string;
  /** Names this chat of this person and mailbox; what is written there is kept under it. */
  readonly key: string;
  /** The lock was on: what is sent from here goes encrypted. */
  readonly sealed: boolean;
  /** The message that was being answered. */
  readonly replyTo?: string;
  /** It is still the one on screen. */
  isOpen(): boolean;
}

export const openTarget = (): string => (isKeptConversation(state.messageTarget) ? state.messageTarget : '');

/** A chat's name beside those of other people and mailboxes, also that of somebody outside the platform. */
export const chatKey = (target: string): string => JSON.stringify([state.identity?.id ?? '', state.profile, target]);

export function chatPlace(target = openTarget()): ChatPlace {
  const { profile } = state;
  const key = chatKey(target);
  const sealed = !!state.messageSealed;
  const replyTo = state.messageDraft?.replyTo;
  return { profile, target, identity: state.identity?.id ?? '', key, sealed, replyTo, isOpen: () => chatKey(openTarget()) === key };
}

export const placeQuery = ({ profile, target }: Pick<ChatPlace, 'profile' | 'target'>): string =>
  new URLSearchParams({ profile, target }).toString();

/** Person and mailbox together: nobody's messages go out under another name. Empty while either is missing. */
export const outboxOwner = (): string => (state.identity?.id && state.profile ? JSON.stringify([state.identity.id, state.profile]) : '');
