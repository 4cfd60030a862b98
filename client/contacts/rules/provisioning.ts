// Company mailboxes, as the server knows them and the address book shows them.

/** Whether a new mailbox can have an address. */
export interface AliasAvailability {
  available: boolean;
  address: string;
  /** Why not. */
  reason: string;
}

/** What is known of somebody who is about to register their own mailbox. */
export interface RegistrationSetup {
  name: string;
  email: string;
  domain: string;
}
export interface OwnMailbox {
  profileId: string;
}
