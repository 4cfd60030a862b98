import type { Mailbox } from '#mail/rules/records.ts';

/** The signed-in person. */
export interface SessionIdentity {
  id: string;
  name: string;
  emails: string[];
  isAdmin?: boolean;
  isOrgAdmin?: boolean;
  bondTeam?: boolean;
  productSeller?: boolean;
  productSellerName?: string;
}

/** What `/api/mailboxes` answers: everything that a page begins with. */
export interface MailboxesAnswer {
  identity?: SessionIdentity;
  mailboxes?: Mailbox[];
  /** Theirs was taken from them, and they make no other by themselves: `error` says so. */
  code?: 'MAILBOX_CLOSED';
  error?: string;
  aiDraftAvailable?: boolean;
  aiLogoAvailable?: boolean;
}

/** Which of a device's sessions are open: its own, and the administration's. */
export interface SessionSwitch {
  /** `sign-in`: the person may administer, and has not signed in for that here. */
  administration?: 'open' | 'sign-in';
  role?: string;
  privateBox?: boolean;
}
