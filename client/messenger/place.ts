import { isKeptConversation } from './rules/conversations.ts';
import { state } from './state.ts';

/** The conversation that a piece of work began with. Take it once, at the press, and use only this: uploads outlast a change of chat. */
export interface ChatPlace {
  readonly profile: string;
  /** Empty while no conversation is open that the server keeps. */
  readonly target: string;
  /** The person who works. */
  readonly identity: string;
  /** It is still the one on screen. */
  isOpen(): boolean;
}

export const openTarget = (): string => (isKeptConversation(state.messageTarget) ? state.messageTarget : '');

export function chatPlace(target = openTarget()): ChatPlace {
  const { profile } = state;
  const identity = state.identity?.id ?? '';
  return {
    profile,
    target,
    identity,
    isOpen: () => openTarget() === target && state.profile === profile && state.identity?.id === identity,
  };
}

export const placeQuery = ({ profile, target }: Pick<ChatPlace, 'profile' | 'target'>): string =>
  new URLSearchParams({ profile, target }).toString();
