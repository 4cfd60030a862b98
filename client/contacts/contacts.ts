// The whole address book, loaded when its window is first needed.
import './contacts.css';
import './country-picker/install.ts';
import { addToPage } from '#page/add-to-page.ts';
import { toast } from '#page/drawing/toast.ts';
import { speakingAs } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { followContacts, followOthers } from './address-book.ts';
import { greetContactIxo, submitContactIxoMessage } from './assistant/assistant.ts';
import { firstPhoneNumber, showFirstPhoneWays, startContactForm } from './contact-form.ts';
import { copySelectedContacts, untickAll } from './copies.ts';
import { $ } from './dom.ts';
import { hearDomainChanges } from './domains.ts';
import { bindDuplicates } from './duplicates.ts';
import {
  closeContactEditor,
  contactAsSeen,
  contactAsTyped,
  leaveBook,
  openContactEditor,
  openNewContact,
  refreshOpenCard,
  saveContactEdit,
} from './editor.ts';
import { buildContactMultiRow, type RowKind } from './editor-rows.ts';
import { bindContactFacePicker, renderContactEditorFace } from './face-panel.ts';
import { awaitContacts, bindContactList } from './list.ts';
import { wireManagerPicker } from './managers.ts';
import { followCard } from './open-card.ts';
import { wireTeamMemberPicker } from './pickers.ts';
import { fillSection } from './provisioning/saving.ts';
import { bindRail, deleteSelectedContact } from './rail.ts';
import { showPhoneWays } from './reach-menu.ts';
import type { StoredContact } from './rules/contact.ts';
import { canProvisionContacts } from './rules/provisioning.ts';
import { state } from './state.ts';
import { bindContactWindow, closeContactWindow, loadWindow, showContactWindow as openWindow, toggleContactList } from './window.ts';

const forwarding = onFirstUse(() => import('./forward/forward.ts'));
const exporting = onFirstUse(() => import('./transfer/export.ts'));
const files = onFirstUse(() => import('./transfer/files.ts'));

export { openContactEditor, openNewContact } from './editor.ts';
export { contactStep } from './steps.ts';
export { showContactColumn } from './window.ts';

export function showContactWindow(): void {
  // It is somebody's own book, whichever mail lies below.
  services.mail?.workAs(speakingAs());
  $('#contactIncubatorDialog').addEventListener('close', () => services.mail?.workAsShown(), { once: true });
  leaveBook();
  openWindow();
  greetContactIxo();
}

/** Whoever has left the house has no contacts here any more. Their companies, and who they are, are looked after in this window all the same. */
export function showOwnPanels(why: string): void {
  const tools = '.contact-rail > :not(#contactRailCompany, #contactRailIdentity)';
  for (const part of document.querySelectorAll<HTMLElement>(
    `${tools}, .contact-ixo-section, #contactIncubatorContacts, #contactOwnSections`,
  ))
    part.hidden = true;
  $('#contactEditorEmpty').replaceChildren(why);
  openFloatingWindow($('#contactIncubatorDialog'));
}

/** What a letter lacks of somebody's address is asked for in their card. */
export const completeContact = (contact: StoredContact): boolean => openContactEditor(contact, { forLetter: true });

function addRow(kind: RowKind, container: HTMLElement): void {
  const row = buildContactMultiRow(kind);
  container.append(row);
  row.querySelector<HTMLElement>('.contact-multi-value')!.focus();
}

/** Its dialog may come late: it is about the card of the press, with what is typed on it. */
async function forward(): Promise<void> {
  const contact = state.editingContact && contactAsSeen(state.editingContact);
  await (await forwarding()).openContactForward(contact);
}

const controls: readonly WiringRow[] = [
  click('#contactIncubatorClose', closeContactWindow),
  click('#contactRailContacts', toggleContactList),
  click('#contactRailSave', () => $('#contactEditorForm').requestSubmit()),
  click('#contactRailDelete', deleteSelectedContact),

  click('#contactRailInvite', forward),
  click('#contactRailExport', async () => (await exporting()).exportContacts()),
  click('#contactSyncToggle', () => services.contacts?.toggleContactSyncMenu?.()),
  click('#contactSyncFile', () => $('#contactVcardFile').click()),
  { control: '#contactVcardFile', event: 'change', action: async () => (await files()).importPickedFiles() },

  click('#contactAddNew', () => openNewContact()),
  click('#contactCopySelected', copySelectedContacts),

  { control: '#contactEditorForm', event: 'submit', action: saveContactEdit },
  click('#contactEditorCancel', closeContactEditor),
  click('#contactEditorAddEmail', () => addRow('email', $('#contactEditorEmailExtra'))),
  click('#contactEditorAddPhone', () => addRow('phone', $('#contactEditorPhoneExtra'))),
  click('#contactEditorAddMessenger', () => addRow('messenger', $('#contactEditorMessengerExtra'))),
  { control: '#contactEditorPhone', event: 'input', action: showFirstPhoneWays },
  { control: '#contactEditorPhonePrefix', event: 'change', action: showFirstPhoneWays },
  click('#contactEditorPhoneWays', (_, button) => showPhoneWays(button, firstPhoneNumber())),
];

addToPage({
  controls,
  mailboxChanged() {
    untickAll();
    leaveBook();
    awaitContacts();
    if ($('#contactIncubatorDialog').open) loadWindow();
  },
});
services.contacts!.renderContactEditorFace = renderContactEditorFace;
services.contacts!.contactAsTyped = contactAsTyped;
services.contacts!.submitContactIxoMessage = submitContactIxoMessage;

const provisioning = onFirstUse(() => import('./provisioning/section.ts'));
followCard((card) => {
  const isWanted = canProvisionContacts(state.identity) && !services.contacts?.registrationMode;
  const fill = async (): Promise<void> => {
    const section = await provisioning().catch((failure: Error) => {
      toast(failure.message, 'error');
      throw failure;
    });
    await section.showMailboxOf(card);
  };
  fillSection(isWanted ? fill : undefined);
});

startContactForm();
bindContactWindow();
bindRail();
bindContactList();
bindContactFacePicker();
bindDuplicates();
wireTeamMemberPicker();
wireManagerPicker();
hearDomainChanges();
followContacts(refreshOpenCard);
followOthers(() => $('#contactIncubatorDialog').open);
