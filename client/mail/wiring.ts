// What the controls of the mail view do.

import { toast } from '#page/drawing/toast.ts';
import { openComposeWindow } from '#page/own-windows/open.ts';
import { services } from '#page/services.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { menuUnderButton } from '#ui/menu-under-button.ts';
import { blockSelectedSender, deleteSelectedMessage, moveBulk, moveSelected } from './actions.ts';
import { mailColumnGrips } from './columns.ts';
import { $ } from './dom.ts';
import { bringsBack } from './folder-actions.ts';
import { bindMailHeaderActions } from './header-actions.ts';
import { setListSelecting, tickAll } from './list.ts';
import { chooseFromList, openFolder, refresh } from './nav.ts';
import { backToList, setReaderFullSize } from './reader-pane.ts';
import { state } from './state.ts';

function toggleRecipients(): void {
  const details = $('#recipientDetails');
  details.hidden = !details.hidden;
  $('#recipientToggle').setAttribute('aria-expanded', String(!details.hidden));
}

export const mailWiring: readonly WiringRow[] = [
  { control: '#mailboxSelect', event: 'change', action: () => chooseFromList($('#mailboxSelect').value) },
  { control: '#mailNav', event: 'wired', action: (_, folders) => arrowControls(folders, '.folder-item')() },
  click('.folder-item[data-folder]', (_, control) => openFolder(control)),
  click('#refreshButton', refresh),

  click('#listComposeButton', () => openComposeWindow()),
  click('#listSelectButton', () => setListSelecting(!$('.message-list-panel')!.classList.contains('selecting'))),
  { control: '#selectAll', event: 'change', action: () => tickAll($('#selectAll').checked) },
  click('[data-bulk]', (_, { dataset }) => moveBulk(dataset.bulk as Parameters<typeof moveBulk>[0])),

  click('.reader-back', backToList),
  click('#readerFullSize', () => setReaderFullSize(!$('#readerPanel').classList.contains('is-max'))),
  click('#recipientToggle', toggleRecipients),
  click('#replyButton', () => openComposeWindow('reply')),
  click('#replyAllButton', () => openComposeWindow('replyAll')),
  click('#forwardButton', () => openComposeWindow('forward')),
  click('#archiveButton', () => moveSelected('archive')),
  click('#spamButton', () => moveSelected(bringsBack(state.folder) ? 'inbox' : 'spam')),
  click('#blockSenderButton', blockSelectedSender),
  click('#saveMessagePdfButton', () => services.mail?.saveMessageAsPdf?.()),
  click('#deleteButton', deleteSelectedMessage),
  click('#starButton', (_, button) => {
    button.classList.toggle('active');
    toast('Message flag updated locally');
  }),
  { control: '#mailView', event: 'wired', action: mailColumnGrips },
  { control: '#readerMore', event: 'wired', action: (_, menu) => menuUnderButton(menu) },
  { control: '#mailHeaderActions', event: 'wired', action: bindMailHeaderActions },
];
