import { openOwnWindow } from '#page/own-windows/open.ts';

/** Tells the bank windows that this page opened from those of other pages. */
export const BANK_HOST_KEY: string = Math.random().toString(36).slice(2, 12);

let backOffice: Promise<boolean> | undefined;

/**
 * May this person use the bank's back office? Asked once in the life of the page. A plain request: a refusal is the ordinary
 * answer for a member, so it must neither ask for a sign-in nor be reported.
 */
export function mayUseBankBackOffice(): Promise<boolean> {
  backOffice ??= fetch('/admin/api/bank/holvant', { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  );
  return backOffice;
}

export async function openBankWindow(): Promise<void> {
  openOwnWindow((await mayUseBankBackOffice()) ? 'bankback' : 'bank', { from: 'window', own: '1', host: BANK_HOST_KEY });
}
