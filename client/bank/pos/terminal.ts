// The card terminal as it stands: what is being paid, its ledger, and the slips.
import { unfinished } from '#windows/closing/unfinished.ts';
import { bank, render } from '../page.ts';
import type { PosLedgerView } from '../rules/pos-engine.ts';
import { newDraft, type PosDraft, type PosPending, type PosSlip } from '../rules/pos-terminal.ts';

declare global {
  interface Window {
    /** Set by a page that shows the terminal alone, for everybody to try. */
    sharedPosDemo?: boolean;
  }
}
export const isShared = (): boolean => window.sharedPosDemo === true;

export const terminal = {
  draft: newDraft(),
  ledger: undefined as PosLedgerView | undefined,
  isLoading: false,
  /** Of the last load; empty when another is wanted. */
  loadedCurrency: '',
  slip: undefined as PosSlip | undefined,
  /** Chosen to be printed again. */
  copy: undefined as PosSlip | undefined,
  /** The payment whose receipt was chosen: what is done with a payment is done with this one, until it was approved. */
  chosen: '',
  /** “Pre-authorize” was pressed last, and nothing was approved since. */
  isReserving: false,
  pending: undefined as PosPending | undefined,
  isBusy: false,
  /** The code was typed in since it was last used. */
  codeEdited: false,
  /** Counts what the page itself put into the fields, which then begin anew. */
  filled: 0,
  /** Below the terminal: what a service key opened. */
  panel: undefined as HTMLElement | undefined,
};

export function fillDraft(fields: Partial<PosDraft>): void {
  Object.assign(terminal.draft, fields);
  terminal.filled += 1;
}

export const isLocked = (): boolean => terminal.isBusy || !!terminal.pending;

unfinished({ isAtRisk: () => !!terminal.pending });

export async function whileLocked(work: () => Promise<void>): Promise<void> {
  terminal.isBusy = true;
  drawAgain();
  await work();
  terminal.isBusy = false;
  drawAgain();
}

export const drawAgain = (): void => {
  if (bank.tile === 'pos') render();
};
