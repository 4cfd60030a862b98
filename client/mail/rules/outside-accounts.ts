// The addresses that a mailbox can send from besides its own, and the servers of the providers that people know by name.

export interface ExternalMailAccount {
  id: string;
  email: string;
  /** A paused address is not offered as a sender. */
  active: boolean;
  /** Its checks passed. */
  operative: boolean;
  /** Why it does not work, or a note on it. */
  operativeReason: string;
  /** An address of the platform's own domains, linked without a password. */
  inHouse: boolean;
}

export interface ExternalAccountsAnswer {
  accounts: ExternalMailAccount[];
  /** Empty for the mailbox's own address. */
  defaultSendAddress?: string;
}

interface MailServer {
  host: string;
  port: number;
}
/** Where the server finds an account: by two servers or at an Exchange server. */
export type MailServerSettings = ({ imap: MailServer; smtp: MailServer } | { exchange: { host: string } }) & { username?: string };

interface Provider {
  example: string;
  appPassword: boolean;
  /** Left out when the server finds them, or the person types them. */
  servers?: { imap: MailServer; smtp: MailServer };
  exchange?: boolean;
}

const at = (imap: string, smtp: string): Provider['servers'] => ({ imap: { host: imap, port: 993 }, smtp: { host: smtp, port: 587 } });

const PROVIDERS = {
  icloud: { example: 'name@icloud.com', appPassword: true, servers: at('imap.mail.me.com', 'smtp.mail.me.com') },
  exchange: { example: 'name@company.com', appPassword: false, exchange: true },
  google: { example: 'name@gmail.com', appPassword: true, servers: at('imap.gmail.com', 'smtp.gmail.com') },
  yahoo: { example: 'name@yahoo.com', appPassword: true, servers: at('imap.mail.yahoo.com', 'smtp.mail.yahoo.com') },
  aol: { example: 'name@aol.com', appPassword: true, servers: at('imap.aol.com', 'smtp.aol.com') },
  other: { example: 'name@provider.com', appPassword: false },
} satisfies Record<string, Provider>;

export const providerOf = (name: string): Provider => PROVIDERS[name as keyof typeof PROVIDERS] ?? PROVIDERS.other;
export const isProvider = (name: string): boolean => Object.hasOwn(PROVIDERS, name);

/** What a person reads of a failure; the servers that were tried are not for them. */
export const shownReason = (message: string): string => message.split(' Tried: ')[0]!;
