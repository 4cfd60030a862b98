import { showList } from '#mail/list.ts';
import { mergeLists } from '#mail/rules/merge.ts';
import type { MailSummary } from '#mail/rules/records.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import { type Comparison, middleOf } from './timing.ts';

const mail = (index: number): MailSummary => ({
  id: `m${index}`,
  subject: `About the third hall (${index})`,
  preview: 'Hello Anna, could you look at it when you have a minute?',
  from: { name: `Sender ${index % 40}`, address: `sender${index % 40}@x.example` },
  to: [{ name: 'Anna Berg', address: 'anna@x.example' }],
  cc: [],
  bcc: [],
  receivedAt: new Date(1_770_000_000_000 + index * 3_600_000).toISOString(),
  sentAt: '',
  isRead: index % 9 !== 0,
  hasAttachments: index % 5 === 0,
  conversationId: `t${index % 900}`,
  importance: 'normal',
});

/** An answer with one new message, from its merging to its layout. */
export function mailList(): Comparison {
  document.body.innerHTML = mainPage();
  const list = document.querySelector('#messageList')!;
  let messages = Array.from({ length: 5000 }, (_, index) => mail(5000 - index));
  const show = (): void => {
    showList(mergeLists([{ mailbox: { id: 'A' }, messages }]), false, undefined);
    void list.scrollHeight;
  };
  const yardstick = middleOf(() => {
    list.replaceChildren();
    messages = messages.map((message) => ({ ...message, id: `${message.id}x` }));
    show();
  }, 3);
  let next = 5001;
  const ours = middleOf(() => {
    messages = [mail(next++), ...messages];
    show();
  });
  return { name: 'one new mail in a list of 5,000', ours, yardstick, against: 'drawing the whole list' };
}
