import { expect, test } from 'vitest';
import { h } from '#ui/h.ts';
import { pageAtWork, watchWork } from './page-at-work.ts';

test('he works in the page that was used last, also when somebody went there from another one', async () => {
  watchWork();
  const frames = ['A mail', 'A chat'].map((srcdoc) => h('iframe', { srcdoc }));
  document.body.append(...frames);
  await Promise.all(
    frames.map((frame) => new Promise((resolve) => frame.addEventListener('load', () => setTimeout(resolve), { once: true }))),
  );
  const [mail, chat] = frames.map(({ contentWindow }) => Object.assign(contentWindow!, { __ixoPageContext: () => ({}) })) as [
    Window,
    Window,
  ];
  frames[0]!.focus();
  mail.dispatchEvent(new Event('focus'));
  expect(pageAtWork()).toBe(mail);
  chat.document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(pageAtWork()).toBe(chat);
});
