import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { othersInMessage, plainBody } from './message-text.ts';
import type { MailServices } from './services.ts';
import { state } from './state.ts';

/** What the reader offers the page. The reader itself is loaded with the first message. */
const reader = onFirstUse(() => import('./open-message.ts'));

export const readerServices: Pick<
  MailServices,
  'prepare' | 'openMessage' | 'openSearchResultMessage' | 'openMessageFromLaunch' | 'othersInMessage' | 'plainBody' | 'saveMessageAsPdf'
> = {
  prepare: reader,
  openMessage: async (...asked) => (await reader()).openMessage(...asked),
  openSearchResultMessage: async (...asked) => (await reader()).openSearchResultMessage(...asked),
  openMessageFromLaunch: async (...asked) => (await reader()).openMessageFromLaunch(...asked),
  othersInMessage,
  plainBody,
  async saveMessageAsPdf() {
    const message = state.selected;
    await (await import('./save-as-pdf.ts')).saveMessageAsPdf(message);
  },
};
