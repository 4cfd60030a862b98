// The receipt printer: the last slip, or the one that was asked for again.
import { saveToDevice } from '#page/files/file-data.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { bank } from '../page.ts';
import { pdfFile } from '../paper/pages.ts';
import { isCode, type PosSlip, posSheet, slipHead, slipRows } from '../rules/pos-terminal.ts';
import { say } from '../status-line.ts';
import { posPrintAuthorization } from './code-field.ts';
import { isLocked, terminal } from './terminal.ts';

const logo = (): HTMLElement => h('img', { class: 'pos-logo', src: '/bank-assets/dezezir-logo.webp', alt: 'DEZEZir', height: 22 });

function paper(slip: PosSlip | undefined): HTMLElement {
  if (!slip) return h('div', { class: 'pos-paper is-empty' }, h('p', {}, 'Your payment slip will feed out here after a transaction.'));
  const isGood = slip.responseCode === '00';
  return h(
    'div',
    { class: `pos-paper${isGood ? ' is-good' : ''}`, dataset: { key: `slip ${slip.requestId} ${slip.status}` } },
    logo(),
    h('strong', { class: 'pos-result' }, slip.status),
    h('p', { class: 'pos-copy' }, slipHead(slip).join('\n')),
    h(
      'dl',
      {},
      slipRows(slip).map(([label, value]) =>
        value
          ? h('div', { class: label === 'Amount' ? 'is-amount' : '' }, h('dt', {}, label), h('dd', {}, value))
          : h('div', { class: 'is-detail' }, h('dt', {}, label)),
      ),
    ),
  );
}

async function save(slip: PosSlip): Promise<void> {
  try {
    const file = await pdfFile(posSheet(slip));
    saveToDevice(file, file.name);
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

export function printer(): HTMLElement {
  const { copy, slip: last, isBusy, draft, codeEdited } = terminal;
  const slip = copy ?? last;
  const code = draft.authorizationReference;
  const status = isBusy ? 'PROCESSING TRANSACTION' : slip ? `SLIP READY · ${slip.status}` : 'READY · WAITING FOR TRANSACTION';
  return h(
    'section',
    { class: 'pos-printer', 'aria-label': 'POS receipt printer', 'aria-live': 'polite' },
    paper(slip),
    h(
      'div',
      { class: 'pos-printer-body' },
      h('i', { class: 'pos-slot' }),
      h('img', { class: 'pos-logo', src: '/pos-assets/DEZEZirWhite.png', alt: 'DEZEZir', height: 18 }),
      h('strong', {}, 'POS PRINT'),
      h('i', { class: 'pos-lamp' }),
      h('span', {}, status),
    ),
    h(
      'div',
      { class: 'pos-printer-keys' },
      h(
        'button',
        {
          class: 'button',
          type: 'button',
          disabled: isLocked() || (!slip && !isCode(code)),
          onclick: () => (codeEdited && code ? posPrintAuthorization() : print()),
        },
        icon('i-printer'),
        'Print slip',
      ),
      slip &&
        !slip.codeOnly &&
        !bank.demo &&
        h(
          'button',
          { class: 'button', type: 'button', disabled: isBusy, onclick: () => void save(slip) },
          icon('i-download'),
          'Save slip PDF',
        ),
    ),
  );
}
