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
  /** The origin of the platform's public site, where it is another than this one. */
  publicSite: string;
}

/** What the platform's operator set for this page. */
export const { memberDomain, preferredDomains, mailConfirmation, sealsMail, stunServers, publicSite }: PageSettings = {
  memberDomain: '',
  preferredDomains: [],
  mailConfirmation: '',
  sealsMail: false,
  stunServers: [],
  publicSite: '',
  ...pageData<PageSettings>(),
};

/** The page from which the phone and desktop apps are installed. */
export const appAddress = (): string => new URL('/get-app', publicSite || location.href).href;
