// The checkout page hands its invoice to the terminal, and hears what became of it.
import { checkoutInvoice } from '../rules/pos-terminal.ts';
import { drawAgain, fillDraft, isLocked, terminal } from './terminal.ts';

/** The page that handed over the last invoice. */
let checkout: Window | undefined;

export function tellCheckout(): void {
  const { slip, draft } = terminal;
  if (!checkout || checkout.closed || !slip) return;
  const result = { invoice: slip.invoice || draft.invoice, requestId: slip.requestId, status: slip.status };
  checkout.postMessage({ source: 'zunt-pos', type: 'pos-result', simulated: true, ...result }, location.origin);
}

/** Only the page around this one, or the one that opened it, may hand over an invoice. */
export function takeInvoice({ origin, source, data }: MessageEvent): void {
  const isTrusted = source && source !== window && (source === window.parent || source === window.opener);
  if (origin !== location.origin || !isTrusted || isLocked()) return;
  const invoice = checkoutInvoice(data);
  if (!invoice) return;
  checkout = source as Window;
  fillDraft({ ...invoice, invoiceSource: 'checkout', authorizationReference: '' });
  Object.assign(terminal, { copy: undefined, chosen: '', codeEdited: false, ledger: undefined, loadedCurrency: '' });
  drawAgain();
}
