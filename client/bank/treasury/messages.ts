// Messages of the banks' networks: written or brought in by hand, looked at by the bank, and kept.
import { h } from '#ui/h.ts';
import { field, folded, formNamed, select } from '../parts.ts';
import type { TreasuryMessage } from '../rules/treasury.ts';
import { treasury } from './book.ts';
import { actionForm } from './form.ts';

export function messageConsole(): HTMLElement[] {
  const { networkAccounts, correspondents, accounts } = treasury.book!;
  const numberOf = (id: string): string => accounts.find((one) => one.id === id)?.number ?? '';
  const clearing = select(
    'clearingAccountId',
    [
      ['', 'Choose clearing account'],
      ...networkAccounts.map(({ id, label }) => [`network:${id}`, label] as const),
      ...correspondents.map(
        ({ id, bankName, currency, accountId }) =>
          [`treasury:${id}`, [bankName, currency, numberOf(accountId), 'Treasury mapping'].join(' · ')] as const,
      ),
    ],
    '',
  );
  clearing.required = networkAccounts.length + correspondents.length > 0;
  return [
    h('h2', {}, 'FIN / SWIFT · ISO 20022 MESSAGE CONSOLE'),
    h(
      'p',
      { class: 'quiet' },
      'XSD validation: pain.001.001.09 and camt.053.001.08. FIN MT103 editor uses structural checks. Bank usage certification remains separate.',
    ),
    actionForm(
      'messages',
      'Validate and save',
      field('Clearing account', clearing),
      field(
        'Direction',
        select(
          'direction',
          [
            ['outbox', 'Outbox draft'],
            ['inbox', 'Manual inbox import'],
          ],
          'outbox',
        ),
      ),
      h(
        'p',
        { class: 'quiet' },
        'The selected account is saved with this message. Validation and saving do not post a clearing entry or move funds.',
      ),
      h(
        'div',
        { class: 'whole' },
        field(
          'Message',
          h('textarea', {
            ...{ name: 'content', rows: 10, required: true, maxlength: 64_000, spellcheck: 'false' },
            'aria-label': 'FIN or ISO 20022 message editor',
          }),
        ),
      ),
    ),
  ];
}

function copy({ content, direction, clearingAccount }: TreasuryMessage): void {
  const { elements } = formNamed('messages')!;
  const values = { direction, clearingAccountId: clearingAccount ? `${clearingAccount.kind}:${clearingAccount.id}` : '' };
  for (const [name, value] of Object.entries(values)) (elements.namedItem(name) as HTMLInputElement).value = value;
  const text = elements.namedItem('content') as HTMLTextAreaElement;
  text.focus();
  // As if it were typed, a step back brings what stood there back. With thousands of lines that takes browsers seconds.
  text.select();
  if (!text.value || !document.execCommand('insertText', false, content)) text.value = content;
}

export const messageArchive = (): HTMLElement[] => [
  h('h2', {}, 'Message archive'),
  h(
    'div',
    { class: 'panel bk-entries' },
    treasury
      .book!.messages.map((message, place) => {
        const { direction, format, status, clearingAccount, content } = message;
        const account = clearingAccount ? `${clearingAccount.label} · ${clearingAccount.currency}` : undefined;
        return folded(
          `message ${place}`,
          [[direction, format, status].join(' · ')],
          h('p', {}, account ? `Clearing account: ${account}` : 'No clearing account selected'),
          h('pre', { tabindex: 0 }, content),
          h('button', { class: 'button', type: 'button', onclick: () => copy(message) }, 'Read / edit copy'),
        );
      })
      .reverse(),
  ),
];
