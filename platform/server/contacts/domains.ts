// The domains that mailboxes may use. No names are registered from here, so there are examples; one still waits for its records.
import type { MailDomains } from '#contacts/rules/mail-domains.ts';
import type { Settings } from '../base/settings.ts';

export const mailDomains = ({ memberDomain }: Settings): MailDomains => ({
  domains: ['holvant.example', memberDomain, 'zunt.example'],
  lights: {
    [memberDomain]: { ready: true, step: '' },
    'zunt.example': { ready: true, step: '' },
    'holvant.example': { ready: false, step: 'Add the mail records' },
  },
});
