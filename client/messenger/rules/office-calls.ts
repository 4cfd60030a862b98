// Calls that members ring each other with, as the server tells of them.
import { readAddress } from '#page/rules/read-address.ts';

export interface OfficeCall {
  accepted: boolean;
  declined: boolean;
  /** They wanted to come, and their browser can't. */
  unable: boolean;
  ringing: boolean;
}

/** What the one who called is told when nobody came. */
export const whyNobodyCame = (name: string, { declined, unable }: Pick<OfficeCall, 'declined' | 'unable'>): string =>
  `${name} ${unable ? 'can’t take calls in their browser' : declined ? 'declined' : 'did not answer'}`;

export interface IncomingCall {
  id: string;
  joinUrl: string;
  /** `direct:` and both mailboxes, or the group's key. */
  conversationKey: string;
  audio: boolean;
  fromName: string;
  /** Empty for a call between two. */
  groupName: string;
  /** Milliseconds since 1970. */
  ringsUntil: number;
  /** The mailbox that is called. */
  profileId: string;
}

export interface StartedCallAnswer {
  /** Accepted, when somebody in this chat was ringing already: it is their call. */
  call: { id: string; accepted: boolean };
  joinUrl: string;
}
export interface OfficeCallAnswer {
  call: OfficeCall;
}
export interface OpenCallAnswer {
  /** It rings, or somebody is there. */
  isOpen: boolean;
}
export interface IncomingCallsAnswer {
  /** The one that rang first comes first. */
  calls: IncomingCall[];
}

/** The code in a meeting's link; empty for every other link. */
export function callCode(link: string, origin: string): string {
  const { pathname = '', origin: of } = readAddress(link, origin) ?? {};
  return of === origin ? (/^\/c\/([0-9a-f]{10})$/.exec(pathname)?.[1] ?? '') : '';
}

/** `called` is whoever it rings for, where that is not who reads it. */
export function incomingLine({ audio, fromName, groupName }: Pick<IncomingCall, 'audio' | 'fromName' | 'groupName'>, called = ''): string {
  return `${audio ? 'Voice' : 'Video'} call from ${fromName}${groupName && ` in ${groupName}`}${called && ` for ${called}`}`;
}

/** The chat of a call that came in, as the called mailbox knows it. */
export function chatOfCall(conversationKey: string, profile: string): string {
  const [, first = '', second] = /^direct:([^:]+):([^:]+)$/.exec(conversationKey) ?? [];
  return second ? `direct:${first === profile ? second : first}` : conversationKey;
}
