// What an administrator does to a mailbox besides saving it: block it, invite its owner, link an address to it, delete it.
import { api } from '#page/asking/api.ts';
import { closeContactPanels } from '#page/contact-panels.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { loadContacts } from '../address-book.ts';
import { $ } from '../dom.ts';
import { closeContactEditor } from '../editor.ts';
import { mayRenewCode } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { showContactColumn } from '../window.ts';
import { mailbox, makeActivation, readConfig, say, sayAtCard, thisCard } from './open-mailbox.ts';
import { loadContactPasswordState } from './password-card.ts';
import { correctedAddress, requireSamePerson, saveCorrectedAddress } from './way-in.ts';

/** The next save writes it. */
export function toggleBlock(update: () => void): void {
  const isOn = $('#contactEditorProfileEnabled');
  if (isOn.disabled) {
    toast("This mailbox is protected and can't be blocked.", 'error');
    return;
  }
  if (isOn.checked && !confirm('Block this mailbox? It will stop sending and receiving mail until you un-block it.')) return;
  isOn.checked = !isOn.checked;
  isOn.dispatchEvent(new Event('input', { bubbles: true }));
  update();
  // The card may lie behind a phone's list, or a panel.
  closeContactPanels();
  showContactColumn({ editing: true });
  if (!isOn.checked) (writesOn() ?? $('#contactEditorBlockReason')).focus();
  else if (mailbox.shown?.enabled === false) toast('Press "Save" to un-block this mailbox.');
}

function sayOfLink(words: string, isError = false): HTMLElement {
  const line = $('#contactEditorLinkAddressStatus');
  line.textContent = words;
  line.className = isError ? 'error' : '';
  return line;
}

const linked = requestIds();

async function linkAddress(): Promise<void> {
  const { id } = mailbox;
  const name = $('#contactEditorLinkAddress');
  const button = $('#contactEditorLinkAddressButton');
  const domain = $('#contactEditorLinkAddressDomain').value;
  const typed = name.value.trim().toLowerCase();
  const email = typed.includes('@') ? typed : typed && domain ? `${typed}@${domain}` : '';
  if (!id) return;
  const [wanted, tell] = [thisCard(), sayAtCard(sayOfLink)];
  if (!email) {
    tell('Enter the name and pick the domain', true);
    return;
  }
  button.disabled = true;
  sayOfLink('Linking…');
  try {
    const path = `/api/mailboxes/${encodeURIComponent(id)}/external-accounts`;
    const { warning } = await sendOnce(linked, [path, email], (requestId) =>
      api<{ warning?: string }>(path, { method: 'POST', body: JSON.stringify({ email, requestId }) }),
    );
    tell(warning || `Activated ${email}`);
    if (!wanted()) return;
    name.value = '';
    name.dispatchEvent(new Event('input'));
    if (!warning) $('#contactEditorLinkAddressStatus').className = 'success';
    void services.mail?.loadLinkedAddressesForEditor?.(id);
  } catch (failure) {
    tell((failure as Error).message, true);
  } finally {
    if (wanted()) button.disabled = false;
  }
}

async function sendInvitation(): Promise<void> {
  const { id } = mailbox;
  if (!id) return;
  const [wanted, tell, isThere] = [thisCard(), sayAtCard(say), stillThere()];
  // The card may be closed before the answers are there.
  const corrected = correctedAddress();
  const button = $('#contactEditorSendInvitation');
  setLoading(button, true, 'Sending…');
  try {
    requireSamePerson();
    const account = (await readConfig(id)).portalAccounts[id];
    const existing = !mayRenewCode(state.identity, account);
    const reset = !existing && account?.status === 'active';
    // Nobody is asked about somebody whose card is closed.
    if (reset && !wanted()) throw new Error('Not invited, since this mailbox already has active sign-in access.');
    if (reset && !confirm('This mailbox already has active sign-in access. Confirm a password reset?')) return;
    await saveCorrectedAddress(id, corrected);
    const { notifyError, emailedTo, activationUrl, activationQrDataUrl } = await makeActivation(id, existing ? { existing } : { reset });
    const problem = notifyError || (emailedTo.length === 0 ? 'no private address is filled in' : '');
    const done = problem ? `Invitation created, but the email could not be sent: ${problem}` : 'Invitation sent.';
    // It is the way to the sign-in, and helps nobody who has lost their password.
    const same =
      existing && !state.identity?.isAdmin
        ? "They sign in with the password they have; only the platform's administrators give them a new one. "
        : '';
    tell(same + done, !!problem);
    if (!wanted()) return;
    const link = $('#contactEditorActivationLink');
    link.href = activationUrl;
    link.textContent = activationUrl;
    $('#contactEditorActivationQrImage').src = activationQrDataUrl;
    $('#contactEditorActivationQr').hidden = false;
    // In a low window both don't fit, and what stands above the code may say that nobody got it.
    const shown = [$('#contactEditorActivationQr'), $('#contactEditorProvisionStatus')];
    if (isThere()) for (const part of shown) part.scrollIntoView({ block: 'nearest' });
    void loadContactPasswordState();
  } catch (failure) {
    tell((failure as Error).message, true);
  } finally {
    setLoading(button, false);
  }
}

async function deleteMailbox(): Promise<void> {
  const { id } = mailbox;
  if (!id || !confirm('Delete this mailbox? This cannot be undone.')) return;
  const [wanted, tell] = [thisCard(), sayAtCard(say)];
  const button = $('#contactEditorDeleteMailbox');
  setLoading(button, true, 'Deleting…');
  try {
    const { revisions } = await readConfig();
    const path = `/admin/api/profiles/${encodeURIComponent(id)}`;
    await sendUntilHeard(() =>
      api(path, { method: 'DELETE', body: JSON.stringify({ revision: revisions.profiles }), signal: soonHeard() }),
    );
    if (wanted()) closeContactEditor();
    // A page that works as the mailbox that is gone starts anew with another.
    if (state.mailboxes.some((own) => own.id === id)) await services.shell?.initMailboxes();
    await loadContacts();
    toast('Mailbox deleted');
  } catch (failure) {
    tell((failure as Error).message, true);
  } finally {
    setLoading(button, false);
  }
}

/** Called once. */
export function bindMailboxActions(): void {
  $('#contactEditorLinkAddressButton').addEventListener('click', () => void linkAddress());
  $('#contactEditorLinkAddress').addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    if (!$('#contactEditorLinkAddressButton').disabled) void linkAddress();
  });
  $('#contactEditorSendInvitation').addEventListener('click', () => void sendInvitation());
  $('#contactEditorDeleteMailbox').addEventListener('click', () => void deleteMailbox());
}
