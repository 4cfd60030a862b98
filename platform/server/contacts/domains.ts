// The domains that mailboxes may use. No names are registered from here: a house has its own, and those of the mailboxes that it has by now.
import type { MailDomains } from '#contacts/rules/mail-domains.ts';
import type { Platform } from '../base/platform.ts';
import { domainsOfMailboxes } from '../mail/mailboxes.ts';

const READY = { ready: true, step: '' };

/** One of the examples still waits for its records. */
const exampleDomains = (memberDomain: string): MailDomains => ({
  domains: ['holvant.example', memberDomain, 'zunt.example'],
  lights: {
    [memberDomain]: READY,
    'zunt.example': READY,
    'holvant.example': { ready: false, step: 'Add the mail records' },
  },
});

export function mailDomains({ database, settings: { memberDomain, exampleData } }: Platform): MailDomains {
  if (exampleData) return exampleDomains(memberDomain);
  const domains = [...new Set([memberDomain, ...domainsOfMailboxes(database)])];
  return { domains, lights: Object.fromEntries(domains.map((domain) => [domain, READY])) };
}
