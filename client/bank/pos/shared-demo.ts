// The card terminal alone, for everybody to try: nobody has an account here.
import { fill } from '#ui/fill.ts';
import { typePoints } from '#ui/type-points.ts';
import { bank, drawWith, readPage, render } from '../page.ts';
import { takeInvoice } from './checkout-invoice.ts';
import { screen } from './screen.ts';

export function startSharedTerminal(root: HTMLElement): void {
  window.sharedPosDemo = true;
  readPage(root);
  Object.assign(bank, { data: { accounts: [] }, tile: 'pos' });
  drawWith(() => fill(bank.view, screen()));
  typePoints(bank.view);
  addEventListener('message', takeInvoice);
  render();
}
