// A member proves who they are, in a panel of the address book. Everything of it comes with its first opening.
import { addToPage } from '#page/add-to-page.ts';
import { type ContactPanel, closeContactPanel, openContactPanel } from '#page/contact-panels.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';

const panel = onFirstUse(() => import('./panel.ts'));
const contactPanel: ContactPanel = {
  panel: '#contactIdentityPanel',
  button: '#contactRailIdentity',
  read: async () => (await panel()).readKyc(),
};

services.identity = {
  openKycPanel: () => openContactPanel(contactPanel),
  closeKycPanel: () => closeContactPanel(contactPanel),
};

addToPage({
  contactPanels: [contactPanel],
});
