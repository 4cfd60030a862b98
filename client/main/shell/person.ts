import type { Mailbox } from '#mail/services.ts';
import { showAvatar } from '#page/people/avatar.ts';
import type { SessionIdentity } from '#page/people/person.ts';
import { $ } from '../dom.ts';

/** Shows who is signed in, and the places that this person may go to. */
export function showPerson(identity: SessionIdentity | undefined, mailbox?: Mailbox): void {
  const name = identity?.name || mailbox?.displayName || '';
  $('.profile-copy strong')!.textContent = name;
  showAvatar($('#accountFace'), { name, address: mailbox?.mailbox });
  $('#bondTeamLauncher').hidden = !identity?.bondTeam;
  $('#productAdminLauncher').hidden = !identity?.productSeller;
  $('#productAdminLauncher').title = identity?.productSeller ? `Products · ${identity.productSellerName ?? ''}` : 'Products';
}
