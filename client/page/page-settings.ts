import { pageData } from './page-data.ts';

interface PageSettings {
  /** The domain under which members register a mailbox of their own. */
  memberDomain: string;
  /** Mail domains that stand first wherever one is chosen. */
  preferredDomains: string[];
  /** What the server wants to hear with every mail that is sent. */
  mailConfirmation: string;
  /** The server can encrypt a mail for those who get it. */
  sealsMail: boolean;
  /** Servers that help two people in a call to find each other. */
  stunServers: string[];
}

/** What the platform's operator set for this page. */
export const { memberDomain, preferredDomains, mailConfirmation, sealsMail, stunServers }: PageSettings = {
  memberDomain: '',
  preferredDomains: [],
  mailConfirmation: '',
  sealsMail: false,
  stunServers: [],
  ...pageData<PageSettings>(),
};
