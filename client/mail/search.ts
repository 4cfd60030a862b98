// What the page's search finds of the mail: the list at hand first, then what the server knows of the whole mailbox.
import type { SearchRow, SearchSource } from '#page/add-to-page.ts';
import { api } from '#page/api.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { combinedMail } from './mailbox.ts';
import type { MailSummary } from './rules/records.ts';
import { state } from './state.ts';

const people = ({ from, to, cc, bcc }: MailSummary): unknown[] =>
  [from, to, cc, bcc].flat().flatMap((person) => [person?.name, person?.address]);
const mailboxOf = (message: MailSummary, active = state.profile): string => message.profile ?? active;

export const mailSearch: SearchSource = {
  type: 'Mail',
  symbol: 'i-mail',
  async find(words, profile, signal) {
    const hits = await searchMail(words, signal);
    const key = (message: MailSummary): string => `${mailboxOf(message, profile)} ${message.id}`;
    const listed = matching(state.messages, words, (message) => [message.subject, message.preview, people(message)]);
    const others = new Map(hits.map((hit) => [key(hit), hit]));
    for (const message of listed) others.delete(key(message));
    return [
      ...listed.map((message) => row(message, () => openListed(message.id, mailboxOf(message, profile)))),
      ...[...others.values()].map((hit) => ({
        ...row(hit, () => services.mail?.openSearchResultMessage(hit.id, mailboxOf(hit, profile))),
        further: true,
      })),
    ];
  },
};

async function searchMail(query: string, signal: AbortSignal): Promise<MailSummary[]> {
  const found = async (profile: string): Promise<MailSummary[]> => {
    const words = new URLSearchParams({ profile, q: query });
    const answer = await api<{ messages?: MailSummary[] }>(`/api/mail/search?${words}`, { signal }).catch(() => undefined);
    return answer?.messages ?? [];
  };
  if (!combinedMail()) return found(state.profile);
  const lists = state.mailboxes.map(async ({ id, mailbox }) => (await found(id)).map((hit) => ({ ...hit, profile: id, mailbox })));
  return (await Promise.all(lists)).flat();
}

const row = ({ subject, from }: MailSummary, open: () => unknown): SearchRow => ({
  title: subject || 'Untitled message',
  detail: from?.name || from?.address || 'Mail',
  open,
});

/** The list may show another folder by now. */
function openListed(id: string, mailbox: string): void {
  services.shell?.showView('mail');
  if (state.messages.some((message) => message.id === id && mailboxOf(message) === mailbox)) void services.mail?.openMessage(id);
  else void services.mail?.openSearchResultMessage(id, mailbox);
}
