// Every receipt of the ledger, to be printed again; also those of other windows and devices.
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank, render } from '../page.ts';
import { posMakeSlip, posOperation } from '../rules/pos-terminal.ts';
import { sayAtCode } from './code-field.ts';
import { posLoadLedger } from './ledger.ts';
import { posActionPanel } from './panel.ts';
import { terminal } from './terminal.ts';

export function posReceipts(): void {
  const { node, isOpen } = posActionPanel('Receipts');
  if (terminal.ledger) showReceipts(node);
  else node.textContent = 'Loading simulator accounts';
  void posLoadLedger().then(() => isOpen() && showReceipts(node));
}

function showReceipts(node: HTMLElement): void {
  const receipts = [...(terminal.ledger?.receipts ?? [])].reverse();
  const choose =
    ({ response, message }: (typeof receipts)[number]) =>
    (): void => {
      const copy = posMakeSlip(response, message);
      Object.assign(terminal, { codeEdited: false, copy, chosen: copy.paymentId ?? '', panel: undefined });
      render();
      // Nobody needs its code any more.
      sayAtCode('');
      showSlip();
    };
  const rows = receipts.map((receipt) => {
    const { message, response } = receipt;
    const words = [response.requestId.slice(0, 12), posOperation[message.mti], `${message.amount} ${message.currency}`].join(' · ');
    return h('button', { class: 'row', type: 'button', onclick: choose(receipt), dataset: { key: response.requestId } }, words);
  });
  fill(node, rows.length > 0 ? rows : terminal.ledger ? 'No receipts yet.' : 'The terminal is not available');
}

/** It stands beside the till, which a small window has scrolled past by then: nothing seemed to have happened. */
function showSlip(): void {
  const paper = bank.view.querySelector('.pos-paper');
  if (paper && paper.getBoundingClientRect().top < 0) paper.scrollIntoView({ block: 'center' });
  bank.view.querySelector<HTMLElement>('.pos-printer-keys > button')?.focus({ preventScroll: true });
}
