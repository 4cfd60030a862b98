import { askServer } from '#page/asking/ask-server.ts';
import { toast } from '#page/drawing/toast.ts';
import { handedMessage } from '#page/files/hand-overs.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { services } from '#page/services.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { type Channel, openChannel } from '#windows/channel.ts';
import { administration, rightsKnown } from './administration.ts';

/** Tells the bank windows that this page opened from those of other pages. */
const BANK_HOST_KEY: string = Math.random().toString(36).slice(2, 12);

let backOffice: Promise<boolean> | undefined;

/**
 * May this person use the bank's back office? Only staff ask, once in the life of the page. Who administers something else is refused,
 * which must neither ask for a sign-in nor be reported.
 */
export async function mayUseBankBackOffice(): Promise<boolean> {
  if (administration.administrationState !== 'open') return false;
  backOffice ??= askServer('/admin/api/bank/holvant', { cache: 'no-store' }).then(
    () => true,
    (failure) => {
      // Without an answer nobody knows: the next press asks again.
      if (mayRetry(failure)) backOffice = undefined;
      return false;
    },
  );
  return backOffice;
}

export async function openBankWindow(): Promise<void> {
  takeStatements();
  await rightsKnown;
  const key = (await mayUseBankBackOffice()) ? 'bankback' : 'bank';
  openOwnWindow(key, { from: 'window', own: '1', host: BANK_HOST_KEY });
}

let channel: Channel<object, Record<string, unknown>> | undefined;

/** A bank window that this page opened may send a statement by mail; it asks here for a new message. */
function takeStatements(): void {
  if (channel) return;
  channel = openChannel('zunt-bank');
  channel.hear((data) => {
    if (data?.source !== 'zunt-bank' || data.type !== 'compose' || data.host !== BANK_HOST_KEY) return;
    const message = handedMessage(data);
    if (!message || !services.composer) return;
    // The bank waits for the answer, not for the composer.
    channel!.tell({ source: 'zunt-app', type: 'compose-opened', host: BANK_HOST_KEY });
    services.composer.composeWith(message).catch((failure: Error) => toast(failure.message, 'error'));
  });
}
