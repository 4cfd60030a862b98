// Who belongs to the bond team, and a member's shops with their plans: two panels of the address book, loaded with their first opening.
import { addToPage } from '#page/add-to-page.ts';
import { type ContactPanel, openContactPanel } from '#page/contact-panels.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { $ } from './dom.ts';

const bond = onFirstUse(() => import('./bond-team.ts'));
const vendor = onFirstUse(() => import('./vendors.ts'));

const shopPanel: ContactPanel = {
  panel: '#contactVendorPanel',
  button: '#contactRailVendor',
  read: async () => (await vendor()).loadVendors(),
};

services.memberships = { openShopMembership: () => openContactPanel(shopPanel) };

addToPage({
  contactPanels: [{ panel: '#contactBondPanel', button: '#contactRailBond', read: async () => (await bond()).loadBondTeam() }, shopPanel],
  controls: [{ control: '#bondTeamSearch', event: 'input', action: async () => (await bond()).searchSoon() }],
  personKnown(identity) {
    $('#contactRailBond').hidden = !identity?.isAdmin;
    $('#contactRailVendor').hidden = !identity || !!identity.isAdmin;
  },
});
