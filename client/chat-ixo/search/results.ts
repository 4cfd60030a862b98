// What the internet says, over the chat: each hit opens beside it, or puts its address into the message.

import { hostOf, webAddress } from '#search/rules/addresses.ts';
import type { AiSearchAnswer, AiSearchResult, AiSearchResults } from '#search/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { letBackHide } from '#windows/back/back-steps.ts';
import { field } from '../box.ts';
import { chat } from '../given.ts';
import { serverStatus } from '../server.ts';
import { note } from '../status.ts';
import { insert } from '../voice/insert.ts';

const LONGEST = 300;
const title = h('strong');
const content = h('div', { class: 'chat-ixo-found' });
const close = h('button', { class: 'icon-button chat-ixo-close', type: 'button', title: 'Close', 'aria-label': 'Close' }, icon('i-x'));
const results = h(
  'section',
  { id: 'chatIxoResults', class: 'chat-ixo-results', role: 'dialog', 'aria-label': 'IXO search', popover: 'auto' },
  h('header', {}, title, close),
  content,
);
close.addEventListener('click', () => results.hidePopover());

export function installSearch(): void {
  document.body.append(results);
  letBackHide(results);
}

const searches = newest();
const isOpen = (): boolean => results.matches(':popover-open');

export async function search(query: string): Promise<void> {
  const words = query.trim().slice(0, LONGEST);
  if (!words) return note('Say or type what IXO should search for.');
  const isWanted = searches();
  const say = (line: string): void => content.replaceChildren(h('p', { class: 'chat-ixo-note' }, line));
  title.textContent = `IXO search: ${words}`;
  say('Searching…');
  if (!isOpen()) results.showPopover();
  const asked = new URLSearchParams({ q: words });
  try {
    const { results: found = [] } = await chat.api<Partial<AiSearchResults>>(`/api/ai-search?${asked}`);
    if (!isWanted()) return;
    if (found.length === 0) return say('Nothing found.');
    content.replaceChildren(h('ol', { class: 'chat-ixo-result-list' }, found.map(result)));
  } catch (failure) {
    if (isWanted()) say((failure as Error).message);
    return;
  }
  if (!(await serverStatus()).text) return;
  const { answer = '' } = await chat.api<Partial<AiSearchAnswer>>(`/api/ai-search/answer?${asked}`).catch(() => ({ answer: '' }));
  if (answer && isWanted() && isOpen()) content.prepend(h('p', { class: 'chat-ixo-answer' }, answer));
}

function result({ url, title: name }: AiSearchResult): HTMLElement {
  const words = [h('span', {}, name || url), h('small', {}, hostOf(url))];
  const address = webAddress(url);
  const put = h(
    'button',
    { class: 'icon-button', type: 'button', title: 'Put the address into the message', 'aria-label': 'Put the address into the message' },
    icon('i-plus'),
  );
  put.addEventListener('click', () => {
    insert(url);
    results.hidePopover();
    field().focus();
  });
  return h('li', {}, address ? h('a', { href: address, target: '_blank', rel: 'noopener noreferrer' }, words) : h('span', {}, words), put);
}
