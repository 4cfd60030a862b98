import { identifyDate } from './accounts.ts';
import type { SponsoredAccount } from './records.ts';

/** Who the person is to the member. */
export const RELATIONS = { family: 'Family member', friend: 'Friend', relevant: 'Relevant' };
export const SPONSOR_TYPES = { private: 'Private account', business: 'Company account' };
export const SPONSOR_RUN = { invite: 'Invite the owner', manage: 'I manage it' };

export const labelOf = (labels: Record<string, string>, key: string): string | undefined =>
  Object.hasOwn(labels, key) ? labels[key] : undefined;

type Identity = Pick<SponsoredAccount, 'status' | 'identifyBy' | 'identified' | 'registered'>;

/** How far whoever an account was opened for has come with their identification. */
export function identityText({ status, identified, identifyBy }: Identity): string {
  if (identified) return 'Identified';
  return status === 'blocked' ? 'Blocked until identified' : `Identify by ${identifyDate(identifyBy)}`;
}

/** From which of one's own accounts, and into which sponsored ones, money can go. */
interface Side {
  id: string;
  currency: string;
  status: string;
}
export const targetsOf = <Target extends Side>(source: Pick<Side, 'currency'> | undefined, sponsored: readonly Target[]): Target[] =>
  sponsored.filter(({ status, currency }) => status === 'active' && currency === source?.currency);
