import { addToPage } from '#page/add-to-page.ts';
import { toast } from '#page/drawing/toast.ts';
import { closeOwnWindowWhenDone } from '#page/own-windows/leave.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { personSettled } from '#page/people/person-settled.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';
import { letterProfile } from './owner.ts';

const letter = onFirstUse(() => import('./letter.ts'));
const isOpen = (): boolean => $('#letterCreatorDialog').open;

services.letter = {
  prepare: letter,
  async openLetterGallery() {
    await personSettled();
    // A window of its own loads the letter itself.
    if (!state.profile || !openOwnWindow('letter')) (await letter()).openLetterGallery();
  },
  openLetterCreator: async () => (await letter()).openLetterCreator(),
  openReceivedAttachmentInLetterCreator: async (...document) => (await letter()).openReceivedAttachmentInLetterCreator(...document),
  takeRecipient: async (contact) => (await letter()).takeRecipient(contact),
  pickDoroVarezLogo: async () => (await letter()).pickDoroVarezLogo(),
  isOpen,
  wholeParagraph: async (pieces) => (await letter()).wholeParagraph(pieces),
  letterStep: async () => (await letter()).letterStep(),
};

window.zuntLetter = {
  profile: () => (isOpen() ? letterProfile() : ''),
  async take(contact, words) {
    // They may have been written down a moment ago, in that other window.
    await services.contacts?.loadContacts();
    await services.letter?.takeRecipient(contact);
    toast(words);
  },
};

/** The letter's own dialogs lie before it while it is talked about. */
const aboutLetter = async (text: string): Promise<boolean> => isOpen() && (await letter()).submitLetterIxoMessage(text);

const openLetterGallery = (): unknown => services.letter?.openLetterGallery();

addToPage({
  launch: [
    {
      to: 'letter',
      asked: (query) => query.get('embed') === 'letter',
      open(query, { inPage }) {
        if (inPage || query.get('room') === '1') return services.letter?.openLetterCreator();
        return openLetterGallery();
      },
    },
  ],
  places: { letter: openLetterGallery },
  controls: [
    click('#corporateManagementLauncher', openLetterGallery),
    {
      control: '#letterCreatorDialog',
      event: 'wired',
      action: () => APP_EMBED === 'letter' && closeOwnWindowWhenDone($('#letterGalleryDialog'), $('#letterCreatorDialog')),
    },
  ],
  assistants: {
    letterCreatorDialog: aboutLetter,
    letterQrDialog: aboutLetter,
    letterPdfDialog: aboutLetter,
    letterAssetDialog: aboutLetter,
    letterSecondSignatureDialog: aboutLetter,
  },
  mailboxChanged: () => isOpen() && services.letter?.openLetterCreator(),
  notStarted({ withoutMailbox }) {
    if (!withoutMailbox) $('#letterOfficeDomain').textContent = 'Office domain unavailable';
  },
});
