// A member proves who they are, in a panel of the address book. Everything of it comes with its first opening.
import { addToPage } from '#page/add-to-page.ts';
import { addContactPanel, closeContactPanels } from '#page/contact-panels.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';

const panel = onFirstUse(() => import('./panel.ts'));
const railButton = (): HTMLElement => document.querySelector<HTMLElement>('#contactRailIdentity')!;

services.identity = {
  async openKycPanel() {
    closeContactPanels();
    $('#contactIdentityPanel').hidden = false;
    railButton().ariaPressed = 'true';
    services.contacts?.leaveContactList();
    await (await panel()).readKyc();
  },
  closeKycPanel() {
    $('#contactIdentityPanel').hidden = true;
    railButton().ariaPressed = 'false';
  },
};

addContactPanel(() => services.identity?.closeKycPanel?.());
addToPage({
  controls: [
    click('#contactRailIdentity', () =>
      $('#contactIdentityPanel').hidden ? services.identity?.openKycPanel() : services.identity?.closeKycPanel?.(),
    ),
  ],
});
