// Who belongs to the bond team, and a member's shops with their plans: two panels of the address book, loaded with their first opening.
import { addToPage } from '#page/add-to-page.ts';
import { addContactPanel, closeContactPanels } from '#page/contact-panels.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';

const bond = onFirstUse(() => import('./bond-team.ts'));
const vendor = onFirstUse(() => import('./vendors.ts'));

interface Panel {
  element(): HTMLElement;
  button(): HTMLElement;
  read(): Promise<void>;
}
const bondTeam: Panel = {
  element: () => $('#contactBondPanel'),
  button: () => document.querySelector<HTMLElement>('#contactRailBond')!,
  read: async () => (await bond()).loadBondTeam(),
};
const vendors: Panel = {
  element: () => $('#contactVendorPanel'),
  button: () => document.querySelector<HTMLElement>('#contactRailVendor')!,
  read: async () => (await vendor()).loadVendors(),
};

function close({ element, button }: Panel): void {
  element().hidden = true;
  button().ariaPressed = 'false';
}
async function open(panel: Panel): Promise<void> {
  closeContactPanels();
  panel.element().hidden = false;
  panel.button().ariaPressed = 'true';
  services.contacts?.leaveContactList();
  await panel.read();
}
const toggle = (panel: Panel): unknown => (panel.element().hidden ? open(panel) : close(panel));

for (const panel of [bondTeam, vendors]) addContactPanel(() => close(panel));

addToPage({
  controls: [
    click('#contactRailBond', () => toggle(bondTeam)),
    click('#contactRailVendor', () => toggle(vendors)),
    { control: '#bondTeamSearch', event: 'input', action: async () => (await bond()).searchSoon() },
  ],
  personKnown(identity) {
    bondTeam.button().hidden = !identity?.isAdmin;
    vendors.button().hidden = !identity || !!identity.isAdmin;
  },
});
