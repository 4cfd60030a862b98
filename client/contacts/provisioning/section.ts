// The part of the editor in which an administrator gives a contact a company mailbox and looks after it.
import './provisioning.css';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { $ } from '../dom.ts';
import { loadContactDomains, populateContactEditorAliasDomain } from '../domains.ts';
import { openContactEditor, saveOpenCard, sayNotSaved } from '../editor.ts';
import { resolveContactLabelForEmail, setContactEditorManagers } from '../managers.ts';
import { type OpenCard, openCard } from '../open-card.ts';
import { isMailboxContact, profileOfContact } from '../rules/contact-list.ts';
import {
  type AdminConfig,
  isProtectedMailboxAlias,
  managingMembers,
  mayChangeSignIn,
  organisationChoices,
  type ProvisionedProfile,
} from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { bindMailboxActions, toggleBlock } from './actions.ts';
import { checkContactAlias, showAddressLight } from './address-check.ts';
import { config, mailbox, profileOpen, readConfig, say, setMailbox, thisCard } from './open-mailbox.ts';
import { bindPasswordCard, loadContactPasswordState, showContactMailboxStatus } from './password-card.ts';
import { persistContactProvisioning } from './save.ts';
import { provisionWith } from './saving.ts';
import { editSignature } from './signature.ts';
import { followTyping, isChanged, keptForLater, settle, takeUpTyped } from './typed.ts';
import { requireNothingUndone } from './undone.ts';

function reset(): void {
  setMailbox({ id: '', managers: [] });
  for (const field of $('#contactProvision').querySelectorAll<HTMLInputElement>('input:not([type="checkbox"])')) {
    field.value = '';
    if (field.autocomplete === 'new-password') window.zuntPasswordEye?.show(field, false);
  }
  for (const tick of $('#contactProvision').querySelectorAll<HTMLInputElement>('[type="checkbox"]')) {
    tick.checked = tick.defaultChecked;
    tick.disabled = false;
  }
  $('#contactEditorRecoveryEmail').disabled = false;
  $('#contactEditorCloudGb').value = '2';
  if (state.availableDomains) populateContactEditorAliasDomain();
  $('#contactEditorOrganizationId').replaceChildren();
  if (config) renderContactProvisionOrganizationOptions(config);
  $('#contactEditorTeamIds').selectedIndex = -1;
  for (const part of [$('#contactEditorAliasLocalPart'), $('#contactEditorAliasDomain')]) part.disabled = false;
  for (const line of [$('#contactEditorPasswordState'), $('#contactEditorResetPasswordStatus'), $('#contactEditorLinkAddressStatus')])
    line.textContent = '';
  $('#contactEditorBlockStatus').hidden = true;
  $('#contactEditorActivationQr').hidden = true;
  $('#contactEditorAliasStatus').hidden = true;
  $('#contactEditorLinkAddressButton').disabled = true;
  $('#contactEditorDeleteMailbox').disabled = true;
  void services.mail?.loadLinkedAddressesForEditor?.('');
  setContactEditorManagers([]);
  showAddressLight();
  say('');
  settle();
}

/** Fills the section for the card that was opened. */
export async function showMailboxOf(card: OpenCard | undefined): Promise<void> {
  if (openCard() !== card) return;
  reset();
  const id = profileOfContact(card?.contact ?? {}) || (card?.mailbox ?? '');
  setMailbox({ id, managers: [] });
  updateContactProvisionVisibility();
  if (!card) return;
  const wanted = thisCard();
  try {
    const read = await readConfig();
    await loadContactDomains();
    if (!wanted()) return;
    showMailbox(read);
    if (!profileOpen()) void loadContactPasswordState();
  } catch (failure) {
    if (!wanted()) return;
    say((failure as Error).message, true);
    throw failure;
  }
}

/** Shows the mailbox as the administration knows it; also after a save. */
function showMailbox(read: AdminConfig): void {
  const profile = read.profiles[mailbox.id];
  // Whoever gives a new mailbox may have chosen these before the answer came.
  const chosen = $('#contactEditorAliasDomain').value;
  const isOffered = !!state.availableDomains?.includes(chosen);
  populateContactEditorAliasDomain(profile ? profile.senderAddress.split('@')[1] : isOffered ? chosen : '');
  renderContactProvisionOrganizationOptions(read, profile);
  const teams = profile?.teamIds ?? [...$('#contactEditorTeamIds').selectedOptions].map(({ value }) => value);
  $('#contactEditorTeamIds').replaceChildren(
    ...Object.entries(read.teams).map(([id, { name }]) => h('option', { value: id, selected: teams.includes(id) }, name || id)),
  );
  // An address is fixed once its mailbox is made.
  for (const part of [$('#contactEditorAliasLocalPart'), $('#contactEditorAliasDomain')]) part.disabled = !!profile;
  if (profile) showProfile(read, profile);
  const card = openCard();
  if (card) takeUpTyped(card);
  // Its name was written before there was a domain.
  if (!profile && !chosen) checkContactAlias(mailbox.id);
  updateContactProvisionVisibility();
}

function showProfile(read: AdminConfig, profile: ProvisionedProfile): void {
  const members = managingMembers(profile, read.portalAccounts[mailbox.id]?.alias);
  const isProtected = isProtectedMailboxAlias(read, profile);
  setMailbox({ ...mailbox, shown: profile, managers: members });
  setContactEditorManagers(members.map((address) => ({ address, label: resolveContactLabelForEmail(address) })));
  $('#contactEditorProvisionToggle').checked = true;
  $('#contactEditorProvisionToggle').disabled = true;
  $('#contactEditorAliasLocalPart').value = profile.senderAddress.split('@')[0]!;
  $('#contactEditorCloudGb').value = String(profile.cloudGB);
  $('#contactEditorProductAdmin').checked = profile.productAdmin;
  $('#contactEditorTeamMailbox').checked = members.length > 0;
  $('#contactEditorRecoveryEmail').value = profile.recoveryEmail;
  $('#contactEditorRecoveryEmail').disabled = !mayChangeSignIn(state.identity, read.portalAccounts[mailbox.id]);
  $('#contactEditorProfileEnabled').checked = profile.enabled;
  $('#contactEditorProfileEnabled').disabled = isProtected && profile.enabled;
  $('#contactEditorBlockReason').value = profile.blockedReason;
  const blocked = $('#contactEditorBlockStatus');
  blocked.hidden = !profile.blockedReason;
  const day = (profile.blockedAt ? new Date(profile.blockedAt) : new Date()).toLocaleDateString();
  blocked.textContent = `Blocked ${day} by ${profile.blockedBy || 'an admin'}: ${profile.blockedReason}`;
  $('#contactEditorDeleteMailbox').disabled = isProtected;
  $('#contactEditorLinkAddressButton').disabled = false;
  say('Mailbox already provisioned.');
  void loadContactPasswordState();
  void services.mail?.loadLinkedAddressesForEditor?.(mailbox.id);
}

/** A mailbox without an organisation, or of one that is gone, stays so until somebody chooses another. */
function renderContactProvisionOrganizationOptions(read: AdminConfig, profile?: ProvisionedProfile): void {
  const choices = organisationChoices(read);
  const select = $('#contactEditorOrganizationId');
  const chosen = choices.find(({ id }) => id === select.value) ?? choices[0];
  const now = profile?.organizationId ?? chosen?.id ?? '';
  if (!choices.some(({ id }) => id === now)) choices.unshift({ id: now, label: now || 'None' });
  select.replaceChildren(...choices.map(({ id, label }) => h('option', { value: id }, label)));
  select.value = now;
}

function updateContactProvisionVisibility(): void {
  const isAdmin = !!state.identity?.isAdmin;
  const isOn = $('#contactEditorProvisionToggle').checked;
  const exists = !!profileOpen();
  const isEnabled = $('#contactEditorProfileEnabled').checked;
  const shown = (condition: boolean, ...parts: HTMLElement[]): void => {
    for (const part of parts) part.hidden = !condition;
  };
  shown(!!openCard(), $('#contactProvision'), $('#contactEditorProvisionHeading'));
  // An organisation's administrator is not told of other mailboxes.
  shown(!!mailbox.id && !!config && !exists && !isAdmin, $('#contactEditorManagedInAdmin'));
  shown(!exists && (isAdmin || !mailbox.id), $('#contactEditorProvisionToggleField'));
  shown(
    isOn,
    ...[$('#contactEditorAliasField'), $('#contactEditorAliasDomainField'), $('#contactEditorTeamMailboxField')],
    ...[$('#contactEditorRecoveryEmailField'), $('#contactEditorCloudGbField'), $('#contactEditorEnabledField')],
    $('#contactEditorProvisionActionsField'),
  );
  $('#contactEditorCloudGb').disabled = !isAdmin;
  shown(isOn && isAdmin, $('#contactEditorOrgIdField'), $('#contactEditorProductAdminField'));
  shown(isOn && isAdmin && $('#contactEditorTeamIds').length > 0, $('#contactEditorTeamsField'));
  shown(isOn && !exists, $('#contactEditorPasswordField'), $('#contactEditorAliasActivate'));
  shown(exists, $('#contactEditorSendInvitation'), $('#contactEditorEditSignature'), $('#contactEditorDeleteMailbox'));
  shown(isOn && exists, $('#contactEditorLinkAddressField'));
  // Whoever signs in can get a new password, also without a mailbox.
  shown(isAdmin && (exists ? isOn : !!mailbox.signIn?.row), $('#contactEditorResetPasswordField'));
  shown(isOn && $('#contactEditorTeamMailbox').checked, $('#contactEditorDomainField'));
  shown(isOn && !isEnabled, $('#contactEditorBlockReasonField'));

  // The tools beside the contacts do the same to the mailbox that is open.
  const block = $('#contactRailBlock');
  // A press says why.
  $('#contactRailSignature').ariaDisabled = String(!exists);
  block.ariaDisabled = String(!exists || $('#contactEditorProfileEnabled').disabled);
  block.ariaPressed = String(exists && !isEnabled);
  $('#contactRailDelete').ariaDisabled = String(!!mailbox.id && (!exists || $('#contactEditorDeleteMailbox').disabled));
  shown(exists, $('#contactEditorIdDisplay'), $('#contactRailIdDisplay'));
  $('#contactEditorIdDisplay').textContent = exists ? `Contact ID: ${mailbox.id}` : '';
  $('#contactRailIdDisplay').textContent = exists ? mailbox.id : '';
}

function switched(): void {
  const recovery = $('#contactEditorRecoveryEmail');
  if ($('#contactEditorProvisionToggle').checked && !mailbox.id && !recovery.value) recovery.value = $('#contactEditorEmail').value.trim();
  updateContactProvisionVisibility();
}

$('#contactEditorProvisionToggle').addEventListener('change', switched);
for (const tick of [$('#contactEditorTeamMailbox'), $('#contactEditorProfileEnabled')])
  tick.addEventListener('change', updateContactProvisionVisibility);
const addressTyped = (): void => (profileOpen() ? showContactMailboxStatus() : checkContactAlias(mailbox.id));
$('#contactEditorAliasLocalPart').addEventListener('input', addressTyped);
$('#contactEditorAliasDomain').addEventListener('change', addressTyped);
followTyping();
bindPasswordCard(updateContactProvisionVisibility);
bindMailboxActions();
$('#contactEditorEditSignature').addEventListener('click', () => void editSignature());
$('#contactEditorAliasActivate').addEventListener('click', () => void activateContactMailbox());

let saved = '';
/** Saves the new mailbox and stays with it, so that its owner can be invited at once. */
async function activateContactMailbox(): Promise<void> {
  const button = $('#contactEditorAliasActivate');
  const isThere = stillThere();
  setLoading(button, true, 'Activating…');
  try {
    const name = await saveOpenCard();
    if (name === undefined) return;
    const contact = state.contacts.find((one) => isMailboxContact(one) && one.email === saved);
    if (contact && !openCard() && isThere()) openContactEditor(contact);
    toast(`${name} - mailbox active`);
  } catch (failure) {
    sayNotSaved(failure);
  } finally {
    setLoading(button, false);
  }
}
provisionWith({
  isOn: () => $('#contactEditorProvisionToggle').checked && (!mailbox.id || !!config?.profiles[mailbox.id]),
  isChanged,
  requireNothingUndone,
  toggleBlock: () => toggleBlock(updateContactProvisionVisibility),
  editSignature,
  async save(edited, changed) {
    const isOpen = thisCard();
    const keepForLater = keptForLater();
    try {
      const made = await persistContactProvisioning(edited, changed);
      saved = made.address;
      if (isOpen()) {
        // The card itself may be refused yet: saved again, it goes to this mailbox, whose password is set.
        setMailbox({ ...mailbox, id: made.id });
        for (const field of [$('#contactEditorPassword'), $('#contactEditorPasswordRepeat')]) field.value = '';
        settle();
      }
      return made;
    } catch (failure) {
      if (!isOpen()) keepForLater();
      throw failure;
    }
  },
});
