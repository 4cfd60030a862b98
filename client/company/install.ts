// A member's companies, in a panel of the address book. Everything of it comes with its first opening.
import { addToPage } from '#page/add-to-page.ts';
import { addContactPanel, closeContactPanels } from '#page/contact-panels.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';

const panel = onFirstUse(() => import('./panel.ts'));
const railButton = (): HTMLElement => document.querySelector<HTMLElement>('#contactRailCompany')!;

services.company = {
  async openCompanyPanel() {
    closeContactPanels();
    $('#contactCompanyPanel').hidden = false;
    railButton().ariaPressed = 'true';
    services.contacts?.leaveContactList();
    await (await panel()).readCompanies();
  },
  closeCompanyPanel() {
    $('#contactCompanyPanel').hidden = true;
    railButton().ariaPressed = 'false';
  },
};

addContactPanel(() => services.company?.closeCompanyPanel());
addToPage({
  controls: [
    click('#contactRailCompany', () =>
      $('#contactCompanyPanel').hidden ? services.company?.openCompanyPanel() : services.company?.closeCompanyPanel(),
    ),
    { control: '#companyChoice', event: 'change', action: async () => (await panel()).chooseCompany($('#companyChoice').value) },
    click('#companyNew', async () => (await panel()).chooseCompany('new')),
    click('#companyFormNew', () => services.shell?.openExchangeTool('register')),
    click('.company-tools > [data-tool]', (_, { dataset }) => services.shell?.openExchangeTool(dataset.tool!)),
  ],
});
