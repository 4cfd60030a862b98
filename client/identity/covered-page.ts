// Somebody signed out elsewhere while something was half done in this page that is kept nowhere else. It waits for them, out of sight.
import './covered-page.css';
import { fetchAsOwner } from '#page/page-owner.ts';
import { isAnothers, OWNER_HEADER } from '#page/rules/page-owner.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { Channel } from '#windows/channel.ts';
import { zuntSessionHeaders } from './session-headers.ts';

/** Whether the person for whom the page was opened is signed in. */
async function isBack(): Promise<boolean> {
  const answer = await fetchAsOwner('/api/mailboxes', { headers: zuntSessionHeaders() }).catch(() => undefined);
  return !!answer?.ok && !isAnothers(document.documentElement.dataset.pageOwner ?? '', answer.headers.get(OWNER_HEADER) ?? '');
}

/** Covers the page until its person is back. `news` tells of whoever signs in on this device. */
export function coverPage(news: Channel<string>): void {
  const { dataset } = document.documentElement;
  if ('covered' in dataset) return;
  dataset.covered = '';
  const covered = new AbortController();
  const { signal } = covered;
  const next = encodeURIComponent(location.pathname + location.search);
  const cover = h(
    'dialog',
    { class: 'covered-page', 'aria-label': 'Signed out' },
    h(
      'div',
      { class: 'state' },
      icon('i-lock'),
      h('h3', {}, 'You are signed out'),
      h('p', {}, 'Something here is not saved yet. It shows again when you sign in.'),
      h(
        'div',
        { class: 'actions' },
        h('button', { class: 'button', type: 'button', onclick: () => location.reload() }, 'Start anew'),
        h('a', { class: 'button primary', href: `/register?next=${next}&relogin=1#login`, target: '_blank', autofocus: true }, 'Sign in'),
      ),
    ),
  );
  const look = async (): Promise<void> => {
    if (!(await isBack())) return;
    covered.abort();
    cover.close();
    cover.remove();
    delete dataset.covered;
  };
  // Neither a key nor the page beneath takes it away.
  cover.addEventListener('cancel', (event) => event.preventDefault(), { signal });
  cover.addEventListener('close', () => cover.showModal(), { signal });
  news.hear(look, { signal });
  addEventListener('focus', () => void look(), { signal });
  document.addEventListener('visibilitychange', () => document.hidden || void look(), { signal });
  document.body.append(cover);
  cover.showModal();
}
