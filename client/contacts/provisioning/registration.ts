// Somebody who has no mailbox yet registers their own, in the editor of the address book.
import '../contacts.ts';
import './provisioning.css';
import { api } from '#page/asking/api.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { memberDomain } from '#page/page-settings.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { h } from '#ui/h.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { offerDivisions } from '../divisions.ts';
import { $ } from '../dom.ts';
import { showCard, submitWith } from '../editor.ts';
import { setOpenCard } from '../open-card.ts';
import { dialOf } from '../rules/phone-numbers.ts';
import type { OwnMailbox, RegistrationSetup } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { checkContactAlias } from './address-check.ts';

const PRIVATE = 'Your private email - your sign-in and password recovery';

/** Turns the address book into the form; a second time it only comes to the front, with what was typed. */
export async function openZuvedizuzSetup(): Promise<void> {
  const dialog = $('#contactIncubatorDialog');
  openFloatingWindow(dialog);
  const isOpen = dialog.dataset.registration === '1';
  dialog.dataset.registration = '1';
  if (isOpen) {
    applyRegistrationLayout();
    return;
  }
  showCard(undefined, 'Your registration');
  submitWith({ busy: 'Activating…', submit: activateRegistration });
  $('#contactEditorNotesName').textContent = 'Short business description';
  $('#contactEditorPasswordName').textContent = 'Password';
  $('label[for="contactEditorAliasLocalPart"]')!.firstChild!.textContent = 'Your own email address ';
  $('#contactEditorSave').textContent = 'Activate';
  $('#contactRailSave').lastChild!.textContent = 'Activate';
  $('#contactEditorAliasLocalPart').addEventListener('input', () => checkContactAlias());
  offerDivisions(state.identity);
  const email = $('#contactEditorEmail');
  email.readOnly = true;
  email.title = PRIVATE;
  showDomain(memberDomain);
  applyRegistrationLayout();
  bringBackTyped();
  for (const type of ['input', 'change']) $('#contactEditorForm').addEventListener(type, keepTyped);
  $('#contactEditorFirstName').focus();

  // Whoever types faster than the server answers keeps their words.
  const setup = await api<RegistrationSetup>('/api/zuvedizuz/setup').catch(() => undefined);
  if (!setup) return;
  const [first = '', ...others] = setup.name.trim().split(/\s+/);
  const names = [$('#contactEditorFirstName'), $('#contactEditorLastName')] as const;
  if (names.every(({ value }) => !value)) {
    names[0].value = first;
    names[1].value = others.join(' ');
    // Whoever writes their name there writes it in place of this one.
    if (document.activeElement === names[0]) names[0].select();
  }
  email.value = setup.email;
  showDomain(setup.domain || memberDomain);
}

function showDomain(domain: string): void {
  const select = $('#contactEditorAliasDomain');
  select.replaceChildren(h('option', { value: domain }, domain));
  select.disabled = true;
}

/** What the form asks for of all that a contact can have. */
function applyRegistrationLayout(): void {
  const fieldOf = (control: Element): HTMLElement | null => control.closest<HTMLElement>('.field');
  const unwanted: (HTMLElement | null)[] = [
    $('#contactIncubatorContacts'),
    $('#contactEditorEmpty'),
    $('#contactOwnSections'),
    $('.contact-ixo-section'),
    fieldOf($('#contactEditorTeamMemberSearch')),
    fieldOf($('#contactEditorPrefix')),
    fieldOf($('#contactEditorMiddleName')),
    fieldOf($('#contactEditorNickname')),
    fieldOf($('#contactEditorBirthdayDay')),
    fieldOf($('#contactEditorOrganization')),
    fieldOf($('#contactEditorJobTitle')),
    fieldOf($('#contactEditorDepartment')),
    fieldOf($('#contactEditorWebsite')),
    fieldOf($('#contactEditorRegion')),
    fieldOf($('#contactLinkSearch')),
    $('#contactEditorMessengerExtra'),
    $('.contact-add'),
    $('#contactEditorFace'),
    $('#contactEditorProvisionHeading'),
    $('#contactEditorProvisionToggleField'),
    $('#contactEditorProvisionActionsField'),
    $('#contactEditorCancel'),
    $('#contactRailSignature'),
    $('#contactRailBlock'),
  ];
  const wanted = [
    $('#contactEditorForm'),
    $('#contactRegistrationIntro'),
    $('#contactRegistrationStorage'),
    $('#contactProvision'),
    $('#contactEditorAliasField'),
    $('#contactEditorAliasDomainField'),
    $('#contactEditorPasswordField'),
  ];
  for (const part of unwanted) if (part) part.hidden = true;
  for (const part of wanted) part.hidden = false;
}

/** Says it at the field, which may be out of sight. */
function want(field: string, words: string): never {
  throw Object.assign(new Error(words), { field });
}

/** Makes the mailbox and leaves this page for it. A lost answer does no harm: the server gives the same mailbox again. */
async function activateRegistration(): Promise<void> {
  const password = $('#contactEditorPassword').value;
  const passwordRepeat = $('#contactEditorPasswordRepeat').value;
  const alias = $('#contactEditorAliasLocalPart').value.trim();
  const divisionCategory = $('#contactEditorDivisionCategory').value;
  if (!alias) want('alias', 'Choose your own email address.');
  if (!divisionCategory) want('divisionCategory', 'Select the DIVISION your project belongs to - its building is your office.');
  if (password !== passwordRepeat) want('passwordRepeat', 'The two passwords are not the same.');
  const typed = {
    firstName: $('#contactEditorFirstName').value.trim(),
    lastName: $('#contactEditorLastName').value.trim(),
    street: $('#contactEditorStreet').value.trim(),
    postalCode: $('#contactEditorPostalCode').value.trim(),
    city: $('#contactEditorCity').value.trim(),
    country: $('#contactEditorCountry').value,
    phonePrefix: dialOf($('#contactEditorPhonePrefix').value),
    phone: $('#contactEditorPhone').value.trim(),
    businessDescription: $('#contactEditorNotes').value.trim(),
  };
  const body = JSON.stringify({ ...typed, divisionCategory, alias, password, passwordRepeat });
  const { profileId } = await sendUntilHeard(() =>
    api<OwnMailbox>('/api/zuvedizuz/activate', { method: 'POST', body, signal: soonHeard() }),
  );
  // Nothing here is unsaved any more.
  setOpenCard(undefined);
  rememberForTab(keptUnder(), undefined);
  tellOtherWindows('mailbox-activated');
  leaveFor(encodeURIComponent(profileId));
}

function leaveFor(profile: string): void {
  const client = `/?app=1&profile=${profile}`;
  if (APP_EMBED !== 'contacts') location.assign(client);
  else if (window === window.top) {
    try {
      if (window.opener && !window.opener.closed) window.opener.location.assign(client);
    } catch {
      // It shows another site by now.
    }
    location.assign(`/?embed=contacts&profile=${profile}`);
  } else (isOurs(window.top!) ? window.top! : window).location.assign(client);
}

/** The main client, or the desk on which this window floats. */
function isOurs(page: Window): boolean {
  try {
    return page.location.origin === location.origin;
  } catch {
    return false;
  }
}

/** What the form asks for, except the password, which is kept nowhere. */
const asked = () => [
  $('#contactEditorFirstName'),
  $('#contactEditorLastName'),
  $('#contactEditorStreet'),
  $('#contactEditorPostalCode'),
  $('#contactEditorCity'),
  $('#contactEditorCountry'),
  $('#contactEditorPhonePrefix'),
  $('#contactEditorPhone'),
  $('#contactEditorNotes'),
  $('#contactEditorDivisionCategory'),
  $('#contactEditorAliasLocalPart'),
];
const keptUnder = (): string => `zunt-registration-${state.identity?.id ?? ''}`;

/** Whoever closes the form in the midst of it finds their words when they come back. */
function keepTyped(): void {
  rememberForTab(keptUnder(), JSON.stringify(asked().map(({ value }) => value)));
}

function bringBackTyped(): void {
  const typed: unknown = JSON.parse(recallForTab(keptUnder()) ?? '[]');
  if (!Array.isArray(typed) || typed.length === 0) return;
  asked().forEach((field, place) => {
    field.value = String(typed[place] ?? '');
    // Choices show theirs through a picker of their own.
    field.dispatchEvent(new Event('change', { bubbles: true }));
  });
  checkContactAlias();
}
