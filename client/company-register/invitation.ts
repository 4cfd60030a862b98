// The window that sends the page's address to somebody else, with a few words.

import type { SendResult } from '#composer/rules/records.ts';
import { waitingNotice } from '#composer/rules/send-answer.ts';
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { h } from '#ui/h.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { changeOnce } from './api.ts';
import { type FloatingWindow, floatWindow } from './floating.ts';
import { page, reading } from './page.ts';
import { act, message, say } from './parts.ts';

const WIDEST = 480;
const WIDTHS = [480, 640, 960];

/** Follows the tab that is open when it is used. */
const link = (): string => `${location.origin}${location.pathname}?tab=${encodeURIComponent(page.state.tab)}`;

let win: FloatingWindow | undefined;

export function invite(): void {
  win ??= makeWindow();
  win.show();
  // Whoever invites begins with the address. A phone's keyboard would cover the window.
  if (mayTakeKeyboard() && matchMedia('(pointer: fine)').matches) win.element.querySelector('input')!.focus();
}

function makeWindow(): FloatingWindow {
  const { subject, message: words, points, send, image, picture } = page.config.invitation;
  // Fetched before it is asked for: a browser opens its share sheet only right after the press.
  let file: File | undefined;
  void fetchBlob(image)
    .then((bytes) => {
      file = new File([bytes], 'zunt-xchg.jpg', { type: 'image/jpeg' });
    })
    .catch(() => {});

  const address = h('input', { type: 'email', maxlength: 254, autocomplete: 'off', 'data-reads': '' });
  const text = h('textarea', { rows: 5, maxlength: 600, 'data-reads': '' });
  const own = typedWords<string>('invitation');
  /** What a visitor writes would be there for the next one. */
  const keep = (written?: string): unknown => page.config.signedIn && own.keep(written || undefined);
  text.value = own.get() ?? words;
  text.addEventListener('input', () => keep(text.value));
  const line = message();
  const typed = (): string => text.value.trim();
  const invitation = (): string => [typed(), points.map((point) => `- ${point}`).join('\n'), link()].filter(Boolean).join('\n\n');

  /** Another app has the words from then on. */
  const handOver = (app: string): void => {
    keep();
    location.href = app;
  };
  const email = async (): Promise<void> => {
    const to = address.value.trim();
    if (reading()) {
      handOver(`mailto:${encodeURIComponent(to)}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(invitation())}`);
      return;
    }
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(to)) throw new Error('Enter the email address');
    const sent = typed();
    const answer = await changeOnce<SendResult>(send, { to, message: sent, tab: page.state.tab });
    if (typed() === sent) keep();
    say(line, `${waitingNotice(answer) ?? `Sent to ${to}`}.`);
  };
  const share = async (): Promise<void> => {
    const data = { title: subject, text: typed(), url: link() };
    const withFile = file && { ...data, files: [file] };
    // Whoever changes their mind has nothing to be told.
    await navigator.share(withFile && navigator.canShare?.(withFile) ? withFile : data).then(
      () => keep(),
      () => {},
    );
  };
  const copy = async (): Promise<void> => {
    try {
      await navigator.clipboard.writeText(link());
      say(line, 'Copied.');
    } catch {
      say(line, link());
    }
  };
  const buttons = [
    act('Email', 'primary', line, email),
    act('Message', '', line, async () => handOver(`sms:?&body=${encodeURIComponent(invitation())}`)),
    'share' in navigator && act('Share', '', line, share),
    act('Copy link', '', line, copy),
  ].filter((button) => button instanceof HTMLElement);
  for (const button of buttons) button.dataset.reads = '';

  const body = h(
    'div',
    { class: 'xr-invite' },
    h('img', {
      src: picture,
      srcset: WIDTHS.map((width) => `${picture}?w=${width} ${width}w`).join(', '),
      sizes: '(max-width:520px) 90vw, 440px',
      alt: 'The ZUNT tower',
      width: 960,
      height: 600,
    }),
    h('p', { class: 'xr-invite-lead' }, 'You are invited to ZUNT XCHG'),
    h(
      'ul',
      {},
      points.map((point) => h('li', {}, point)),
    ),
    h('label', { class: 'field' }, h('span', {}, 'Email'), address),
    h('label', { class: 'field' }, h('span', {}, 'Message'), text),
    h('div', { class: 'xr-actions' }, buttons),
    line,
  );
  return floatWindow('Invite', body, true, WIDEST);
}
