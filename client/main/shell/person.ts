import type { Mailbox } from '#mail/services.ts';
import { $ } from '#page/dom.ts';
import { initials } from '#page/format.ts';
import { memberDomain } from '#page/page-settings.ts';
import { services } from '#page/services.ts';
import { type SessionIdentity, state } from '#page/state.ts';

/** Shows who is signed in, and the places that this person may go to. */
export function showPerson(identity: SessionIdentity | undefined, mailbox?: Mailbox): void {
  const name = identity?.name || mailbox?.displayName || '';
  $('.profile-copy strong')!.textContent = name;
  $('#accountFace').textContent = initials(name);
  $('#bondTeamLauncher').hidden = !identity?.bondTeam;
  $('#contactRailBond').hidden = !identity?.isAdmin;
  $('#contactRailVendor').hidden = !!identity?.isAdmin;
  $('#productAdminLauncher').hidden = !identity?.productSeller;
  $('#productAdminLauncher').title = identity?.productSeller ? `Products · ${identity.productSellerName ?? ''}` : 'Products';

  const selfRegistered =
    services.contacts?.registrationMode || identity?.emails.some((email) => email.toLowerCase().endsWith(`@${memberDomain.toLowerCase()}`));
  for (const option of $('#contactEditorDivisionCategory').options) {
    if (option.value !== 'corp' && option.value !== 'corplegal') continue;
    option.disabled = !!selfRegistered;
    option.hidden = !!selfRegistered;
  }
  $('#composeAiStatus').textContent = state.aiDraftAvailable
    ? 'GPT-4o mini is connected securely. It can research authorised workspace records, draft content, and recommend document or multi-user actions for your review.'
    : 'Z.U.N.T connection is not configured. Instructions will show a precise configuration error for the administrator.';
}
