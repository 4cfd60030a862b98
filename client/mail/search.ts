// What the page's search finds of the mail: the list at hand first, then what the server knows of the whole mailbox.
import type { SearchRow, SearchSource } from '#page/add-to-page.ts';
import { api } from '#page/asking/api.ts';
import { orReadAgain } from '#page/asking/ask-server.ts';
import { formatDate } from '#page/drawing/format.ts';
import { matching } from '#page/rules/search-match.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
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
  typed: (words) => services.mail?.renderMessages(words),
  async find(words, profile, signal) {
    const hits = await searchMail(words, signal);
    const key = (message: MailSummary): string => `${mailboxOf(message, profile)} ${message.id}`;
    const listed = matching(state.messages, words, (message) => [message.subject, message.preview, people(message)]);
    const others = new Map(hits.map((hit) => [key(hit), hit]));
    for (const message of listed) others.delete(key(message));
    const further = [...others.values()];
    const alike = countAlike([...listed, ...further]);
    return [
      ...listed.map((message) => row(message, alike, () => openListed(message.id, mailboxOf(message, profile)))),
      ...further.map((hit) => ({
        ...row(hit, alike, () => services.mail?.openSearchResultMessage(hit.id, mailboxOf(hit, profile))),
        further: true,
      })),
    ];
  },
};

async function searchMail(query: string, signal: AbortSignal): Promise<MailSummary[]> {
  const found = async (profile: string): Promise<MailSummary[]> => {
    const words = new URLSearchParams({ profile, q: query });
    const ask = () => api<{ messages?: MailSummary[] }>(`/api/mail/search?${words}`, { signal: AbortSignal.any([signal, soonHeard()]) });
    const answer = await orReadAgain({ signal }, ask).catch(() => undefined);
    return answer?.messages ?? [];
  };
  if (!combinedMail()) return found(state.profile);
  const lists = state.mailboxes.map(async ({ id, mailbox }) => (await found(id)).map((hit) => ({ ...hit, profile: id, mailbox })));
  return (await Promise.all(lists)).flat();
}

const sender = ({ from }: MailSummary): string => from?.name || from?.address || 'Mail';
const look = (message: MailSummary): string => `${message.subject}\n${sender(message)}`;

function countAlike(messages: readonly MailSummary[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const message of messages) counts.set(look(message), (counts.get(look(message)) ?? 0) + 1);
  return counts;
}

/** Rows that would read the same tell their dates. */
function row(message: MailSummary, alike: Map<string, number>, open: () => unknown): SearchRow {
  const date = alike.get(look(message))! > 1 ? formatDate(message.receivedAt || message.sentAt, true) : '';
  return { title: message.subject || 'Untitled message', detail: [sender(message), date].filter(Boolean).join(' · '), open };
}

/** The list may show another folder by now. */
function openListed(id: string, mailbox: string): void {
  services.shell?.showView('mail');
  if (state.messages.some((message) => message.id === id && mailboxOf(message) === mailbox)) void services.mail?.openMessage(id);
  else void services.mail?.openSearchResultMessage(id, mailbox);
}
