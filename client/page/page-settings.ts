import { pageData } from './page-data.ts';

interface PageSettings {
  /** The domain under which members register a mailbox of their own. */
  memberDomain: string;
  /** Servers that help two people in a call to find each other. */
  stunServers: string[];
}

/** What the platform's operator set for this page. */
export const { memberDomain, stunServers }: PageSettings = { memberDomain: '', stunServers: [], ...pageData<PageSettings>() };
