import type { MailServices } from './services.ts';

/** What the reader offers the page. The reader itself is loaded with the first message. */
export const readerServices: Pick<MailServices, 'openMessage' | 'openSearchResultMessage' | 'openMessageFromLaunch'> = {
  openMessage: async () => {},
  openSearchResultMessage: async () => {},
  openMessageFromLaunch: async () => {},
};
