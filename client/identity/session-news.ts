// What the site's open pages tell each other about signing in and out on this device.
import { type Channel, openChannel } from '#windows/channel.ts';
import { staysInTab } from '#windows/unfinished.ts';

const CHANNEL = 'zunt-signed-in';
const SIGNED_OUT = 'signed out';

let channel: Channel<string> | undefined;
/** One for the page, so that it does not hear itself. */
function news(): Channel<string> {
  channel ??= openChannel<string>(CHANNEL);
  return channel;
}

export const tellSignedIn = (): void => news().tell('signed in');

/** The mailbox stays open when only the administration beside it is left. */
export const tellSignedOut = (ofAdministration: boolean): void => news().tell(ofAdministration ? 'administration left' : SIGNED_OUT);

/** Nothing of a person stays on screen once they sign out in another window, unless they are still writing or sending there. */
export function followSignOut(): void {
  news().hear((data) => {
    const guard = window.zuntWindowClose;
    if (data !== SIGNED_OUT || guard?.isBusy?.() || guard?.dirty()) return;
    staysInTab();
    location.reload();
  });
}
