// One field searches the mail list, contacts, documents and members at hand, and the server's whole mail.
import type { MailSummary } from '#mail/services.ts';
import { api } from '#page/api.ts';
import { $ } from '#page/dom.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { matching } from '../rules/search-match.ts';
import { showView } from './views.ts';

const MOST = 12;
const LONGEST_CONTEXT = 6000;

const SYMBOLS = {
  Mail: 'i-mail',
  Contact: 'i-contact-round',
  DOROVarez: 'i-file-text',
  Directory: 'i-user-round',
} as const satisfies Record<string, IconName>;

interface Match {
  type: keyof typeof SYMBOLS;
  title: string;
  detail: string;
  action(): unknown;
}

type Fields = Record<string, string | undefined>;
const CONTACT_FIELDS = ['name', 'organization', 'jobTitle', 'email', 'secondaryEmail', 'mobilePhone', 'businessPhone', 'notes'];
const DOCUMENT_FIELDS = ['fileName', 'projectName', 'category', 'categoryCode', 'isoReference', 'reason', 'editor'];

let running: AbortController | undefined;
/** Keys follow each other faster than answers: a list on its way is not asked for again. */
const onTheirWay = new Map<string, Promise<void>>();

for (const turn of ['pointerdown', 'focusin']) document.addEventListener(turn, makeWay);
addEventListener('blur', makeWay);

/** The results stay until the words go. While somebody works elsewhere they fold into the field, off the list under them. */
function makeWay({ target }: Event): void {
  const searching = target instanceof Node && $('.global-search')!.contains(target);
  $('#globalSearchResults').classList.toggle('folded', !searching);
}

/** Searches while somebody types. Only the newest search draws. */
export async function renderGlobalSearch(query: string): Promise<void> {
  running?.abort();
  running = new AbortController();
  const { signal } = running;
  state.searchRequest += 1;
  const mine = state.searchRequest;
  services.mail?.renderMessages(query);
  const panel = $('#globalSearchResults');
  panel.hidden = !query.trim();
  if (panel.hidden) {
    panel.replaceChildren();
    return;
  }
  const searching = status('Searching authorised mail, contacts, people and documents…');
  // Earlier rows stay below until there are new ones: the panel must not jump with each key.
  if (panel.firstElementChild) panel.firstElementChild.replaceWith(searching);
  else panel.append(searching);
  const { profile } = state;
  const [, hits] = await Promise.all([loadSources(profile), searchMail(query, signal)]);
  if (signal.aborted) return;
  // The mailbox changed meanwhile: what is still in the field is looked for there.
  if (mine !== state.searchRequest || profile !== state.profile) await renderGlobalSearch(query);
  else drawMatches(query, allMatches(query, hits, profile));
}

const status = (words: string): HTMLElement => h('p', { class: 'search-state', role: 'status' }, words);

/** Loads what is not at hand for this mailbox. A source that cannot be had gives no rows. */
async function loadSources(profile: string): Promise<void> {
  if (state.searchProfile !== profile) Object.assign(state, { searchProfile: profile, searchContacts: [], searchDocuments: [] });
  const load = (into: 'searchContacts' | 'searchDocuments', list: 'contacts' | 'documents'): Promise<void> => {
    const address = `/api/${list}?profile=${encodeURIComponent(profile)}`;
    const loading =
      onTheirWay.get(address) ??
      api<Record<string, Fields[] | undefined>>(address)
        .then((answer) => {
          if (state.profile === profile) state[into] = answer[list] ?? [];
        })
        .finally(() => onTheirWay.delete(address));
    onTheirWay.set(address, loading);
    return loading;
  };
  await Promise.allSettled([
    services.contacts && state.searchContacts.length === 0 && load('searchContacts', 'contacts'),
    services.files && state.searchDocuments.length === 0 && load('searchDocuments', 'documents'),
    state.messageDirectory.length === 0 && services.messenger?.loadMessageDirectory(),
  ]);
}

async function searchMail(query: string, signal: AbortSignal): Promise<MailSummary[]> {
  const found = async (profile: string): Promise<MailSummary[]> => {
    const words = new URLSearchParams({ profile, q: query });
    const answer = await api<{ messages?: MailSummary[] }>(`/api/mail/search?${words}`, { signal }).catch(() => undefined);
    return answer?.messages ?? [];
  };
  if (!services.mail?.combinedMail()) return found(state.profile);
  const lists = state.mailboxes.map(async ({ id, mailbox }) => (await found(id)).map((hit) => ({ ...hit, profile: id, mailbox })));
  return (await Promise.all(lists)).flat();
}

const people = ({ from, to, cc, bcc }: MailSummary): unknown[] =>
  [from, to, cc, bcc].flat().flatMap((person) => [person?.name, person?.address]);
const joined = (...values: (string | undefined)[]): string => values.filter(Boolean).join(' · ');

const mailboxOf = (message: MailSummary, active = state.profile): string => message.profile ?? active;

/** The rows for what was found while `profile` was the active mailbox; they go on meaning that one. */
function allMatches(query: string, hits: readonly MailSummary[], profile: string): Match[] {
  const mailbox = (message: MailSummary): string => mailboxOf(message, profile);
  const key = (message: MailSummary): string => `${mailbox(message)} ${message.id}`;
  const held = <Item extends object>(items: readonly Item[], searched: (item: Item) => unknown): Item[] =>
    matching(items, query, MOST, searched);
  const listed = held(state.messages, (message) => [message.subject, message.preview, people(message)]);
  const others = new Map(hits.map((hit) => [key(hit), hit]));
  for (const message of listed) others.delete(key(message));
  return [
    ...listed.map((message) => mailMatch(message, () => openListed(message.id, mailbox(message)))),
    ...held(state.searchContacts as Fields[], (contact) => CONTACT_FIELDS.map((field) => contact[field])).map(contactMatch),
    ...held(state.searchDocuments as Fields[], (document) => DOCUMENT_FIELDS.map((field) => document[field])).map(documentMatch),
    ...held(state.messageDirectory, ({ name, address }) => [name, address]).map(
      ({ name, address }): Match => ({ type: 'Directory', title: name, detail: address, action: () => showView('messages') }),
    ),
    ...[...others.values()].map((hit) => mailMatch(hit, () => services.mail?.openSearchResultMessage(hit.id, mailbox(hit)))),
  ].slice(0, MOST);
}

function mailMatch({ subject, from }: MailSummary, action: () => unknown): Match {
  return { type: 'Mail', title: subject || 'Untitled message', detail: from?.name || from?.address || 'Mail', action };
}

/** The list may show another folder by now. */
function openListed(id: string, mailbox: string): void {
  showView('mail');
  if (state.messages.some((message) => message.id === id && mailboxOf(message) === mailbox)) void services.mail?.openMessage(id);
  else void services.mail?.openSearchResultMessage(id, mailbox);
}

function contactMatch(contact: Fields): Match {
  const { name = '', organization, email, mobilePhone } = contact;
  const action = (): void => {
    showView('messages');
    services.contacts?.openContactEditor?.(contact);
  };
  return { type: 'Contact', title: name, detail: joined(organization, email, mobilePhone), action };
}

function documentMatch(document: Fields): Match {
  const { fileName, projectName, categoryCode } = document;
  const action = async (): Promise<void> => {
    showView('documents');
    await services.files?.previewDocument?.(document);
  };
  return { type: 'DOROVarez', title: fileName || projectName || 'Document', detail: joined(projectName, categoryCode), action };
}

function drawMatches(query: string, matches: readonly Match[]): void {
  const count = matches.length === 1 ? '1 result' : `${matches.length} results`;
  const suggest = h('button', { class: 'search-suggest', type: 'button', onclick: () => void askZuntForSearch(query, matches) });
  suggest.append(icon('i-sparkles'), 'Ask Z.U.N.T for a secure suggestion');
  $('#globalSearchResults').replaceChildren(
    h(
      'header',
      { class: 'search-head', role: 'status' },
      h('strong', {}, matches.length ? count : 'No exact matches'),
      h('small', {}, 'Authorised workspace data'),
    ),
    ...matches.map(matchRow),
    ...(services.composer?.requestZuntDraft ? [suggest] : []),
  );
}

function matchRow({ type, title, detail, action }: Match): HTMLButtonElement {
  const open = (): void => {
    $('#globalSearchResults').hidden = true;
    void action();
  };
  return h(
    'button',
    { class: 'search-row', type: 'button', onclick: open },
    icon(SYMBOLS[type]),
    h('span', {}, h('strong', {}, title), h('small', {}, detail || type)),
    h('em', {}, type),
  );
}

/** Hands the words and the rows to the assistant, which answers in its own view. */
async function askZuntForSearch(query: string, matches: readonly Match[]): Promise<void> {
  const panel = $('#globalSearchResults');
  panel.replaceChildren(status('Z.U.N.T is preparing a secure suggestion…'));
  const context = JSON.stringify(matches.map(({ type, title, detail }) => ({ type, title, detail }))).slice(0, LONGEST_CONTEXT);
  const prompt = `Help me find authorised records related to: ${query}. Suggest the most useful next action without inventing records.`;
  try {
    const { text = '' } = (await services.composer?.requestZuntDraft?.('search', prompt, context)) ?? {};
    showView('zunt');
    $('#zuntResult').textContent = text;
    $('#zuntResult').hidden = false;
    panel.hidden = true;
  } catch (failure) {
    panel.replaceChildren(status((failure as Error).message));
  }
}
