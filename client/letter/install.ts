import { addToPage } from '#page/add-to-page.ts';
import { closeOwnWindowWhenDone } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';

addToPage({
  launch: [
    {
      to: 'letter',
      asked: (query) => query.get('embed') === 'letter',
      open(query, { inPage }) {
        if (inPage || query.get('room') === '1') services.letter?.openLetterCreator();
        else services.letter?.openLetterGallery();
      },
    },
  ],
  places: { letter: () => services.letter?.openLetterGallery() },
  assistants: { letterCreatorDialog: async (text) => !!(await services.letter?.submitLetterIxoMessage(text)) },
  controls: [
    click('#corporateManagementLauncher', () => services.letter?.openLetterGallery()),
    {
      control: '#letterCreatorDialog',
      event: 'wired',
      action: () => APP_EMBED === 'letter' && closeOwnWindowWhenDone($('#letterGalleryDialog'), $('#letterCreatorDialog')),
    },
  ],
  mailboxChanged({ defaultLetterTemplateId = '' }) {
    const { letter } = services;
    if (!letter) return;
    letter.activeLetterTemplateId = defaultLetterTemplateId;
    if ($('#letterCreatorDialog').open) letter.openLetterCreator();
    else letter.bindLetterProfile();
  },
  notStarted({ withoutMailbox }) {
    if (withoutMailbox) return;
    services.letter?.bindLetterProfile();
    $('#letterOfficeDomain').textContent = 'Office domain unavailable';
  },
});
