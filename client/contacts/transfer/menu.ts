// The menu that brings contacts in from elsewhere.
import './transfer.css';
import { addToPage } from '#page/add-to-page.ts';
import { click } from '#page/wiring.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';
import { syncAndroidContacts, syncAppleContacts } from './device-books.ts';
import { connectGoogleContacts, disconnectGoogleContactSync, loadContactSyncStatus, runGoogleContactSync } from './google.ts';

export { importMobileContacts } from './device-books.ts';

const stepBack = stepWhileOpen(() => toggleContactSyncMenu(false));

export function toggleContactSyncMenu(expand = !!$('#contactSyncMenu').hidden): void {
  const menu = $('#contactSyncMenu');
  if (!expand && menu.contains(document.activeElement)) $('#contactSyncToggle').focus({ preventScroll: true });
  menu.hidden = !expand;
  stepBack(expand);
  $('#contactSyncToggle').ariaExpanded = String(expand);
  if (expand) void loadContactSyncStatus();
}

addToPage({
  controls: [
    click('#contactSyncGoogleConnect', connectGoogleContacts),
    click('#contactSyncGoogleRun', runGoogleContactSync),
    click('#contactSyncGoogleDisconnect', disconnectGoogleContactSync),
    click('#contactSyncApple', syncAppleContacts),
    click('#contactSyncAndroid', syncAndroidContacts),
  ],
  mailboxChanged: () => toggleContactSyncMenu(false),
});
$('#contactIncubatorDialog').addEventListener('close', () => toggleContactSyncMenu(false));
