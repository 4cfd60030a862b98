import { expect, test } from 'vitest';

test('what somebody writes is told where the chat lies below the screen', async () => {
  document.body.innerHTML = '<div id="conferenceChatLog" style="padding-top: 3000px"></div><div id="toastRegion"></div>';
  const { conferenceChatLine } = await import('./chat.ts');
  const [log, notices] = document.body.children as HTMLCollectionOf<HTMLElement>;
  conferenceChatLine({ name: 'Jonas', text: 'We can’t hear you' });
  expect(notices!.textContent).toContain('Jonas: We can’t hear you');
  log!.style.paddingTop = '0';
  conferenceChatLine({ name: 'Jonas', text: 'Now we can' });
  expect(notices!.textContent).not.toContain('Now we can');
});
