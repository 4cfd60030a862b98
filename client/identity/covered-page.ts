// Somebody signed out elsewhere while something was half done in this page that is kept nowhere else. It waits for them, out of sight.
import './covered-page.css';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { Channel } from '#windows/channel.ts';
import { isOwnerSignedIn } from './owner-signed-in.ts';
import { isAdministration } from './rules/sign-in-wanted.ts';

/** Covers the page until its person is back. `news` tells of whoever signs in on this device. */
export function coverPage(news: Channel<string>): void {
  const { dataset } = document.documentElement;
  const covered = new AbortController();
  const { signal } = covered;
  // Its address names no page: the sign-in would let in whoever the device knows by now, and close at once.
  const whose = isAdministration(location) ? 'another=1&' : '';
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
        h('a', { class: 'button primary', href: `/register?${whose}relogin=1#login`, target: '_blank', autofocus: true }, 'Sign in'),
      ),
    ),
  );
  const look = async (): Promise<void> => {
    if (!(await isOwnerSignedIn())) return;
    covered.abort();
    cover.close();
    cover.remove();
    delete dataset.covered;
    // What changed meanwhile is read as by somebody who comes back to the window.
    document.dispatchEvent(new Event('visibilitychange'));
  };
  // Neither a key nor the page beneath takes it away.
  cover.addEventListener('cancel', (event) => event.preventDefault(), { signal });
  cover.addEventListener('close', () => cover.showModal(), { signal });
  news.hear(look, { signal });
  addEventListener('focus', () => void look(), { signal });
  document.addEventListener('visibilitychange', () => document.hidden || void look(), { signal });
  document.body.append(cover);
  cover.showModal();
  // They may be back already, or have been there all the time.
  void look();
}
