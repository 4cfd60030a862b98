// A member's companies, in a panel of the address book. Everything of it comes with its first opening.
import { addToPage } from '#page/add-to-page.ts';
import { type ContactPanel, closeContactPanel, openContactPanel } from '#page/contact-panels.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';

const panel = onFirstUse(() => import('./panel.ts'));
const contactPanel: ContactPanel = {
  panel: '#contactCompanyPanel',
  button: '#contactRailCompany',
  read: async () => (await panel()).readCompanies(),
};

services.company = {
  openCompanyPanel: () => openContactPanel(contactPanel),
  closeCompanyPanel: () => closeContactPanel(contactPanel),
};

addToPage({
  contactPanels: [contactPanel],
  controls: [
    { control: '#companyChoice', event: 'change', action: async () => (await panel()).chooseCompany($('#companyChoice').value) },
    click('#companyNew', async () => (await panel()).chooseCompany('new')),
    click('#companyReviews', async () => (await panel()).showReviews()),
    click('#companyFormNew', () => services.shell?.openExchangeTool('register')),
    click('.company-tools > [data-tool]', (_, { dataset }) => services.shell?.openExchangeTool(dataset.tool!)),
  ],
});
