// An invitation that a member hands on, as a QR code or a link.
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { state } from '../state.ts';

const one = <Found extends HTMLElement>(id: string): Found => $$<Found>(`#${id}`)[0]!;

export async function generateReferralInvitation(): Promise<void> {
  const button = one<HTMLButtonElement>('referralInviteGenerate');
  const status = one('referralInviteStatus');
  const isThere = stillThere();
  button.disabled = true;
  status.className = 'identity-status';
  status.textContent = 'Creating your invitation…';
  try {
    const address = `/api/mailboxes/${encodeURIComponent(state.profile)}/referrals`;
    // A link that nobody has seen is nobody's invitation.
    const { qrDataUrl, url } = await sendUntilHeard(() =>
      api<{ qrDataUrl: string; url: string }>(address, { method: 'POST', signal: soonHeard() }),
    );
    one<HTMLImageElement>('referralInviteQr').src = qrDataUrl;
    one('referralInviteLink').textContent = url;
    one('referralInviteResult').hidden = false;
    if (isThere()) one('referralInviteResult').scrollIntoView({ block: 'nearest' });
    status.textContent = 'Share this QR code or link - it works once.';
  } catch (failure) {
    status.className = 'identity-status error';
    status.textContent = (failure as Error).message;
  } finally {
    button.disabled = false;
  }
}
