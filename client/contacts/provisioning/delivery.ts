// An administrator hands a mailbox to its owner: a QR code and a link, mailed to them or passed on another way.
import './provisioning.css';
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { base64Blob } from '#page/files/file-data.ts';
import { copyField } from '#page/forms/copy-field.ts';
import { openWhatsApp, shareInWhatsApp } from '#page/own-windows/outside.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { contactAsTyped } from '../editor.ts';
import { dialledPhone } from '../phone-fields.ts';
import { normalizeContact } from '../rules/contact.ts';
import { mailboxContactId } from '../rules/contact-list.ts';
import { deliveryMessage, deliverySteps, type MailboxActivation, mayRenewCode } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { config, invitationPath, mailbox, makeActivation, readConfig } from './open-mailbox.ts';
import { correctedAddress, requireSamePerson } from './way-in.ts';

/** So long a picture may take to be copied. */
const COPY_MS = 300;

const select = $('#mailboxDeliverProfile');
const to = $('#mailboxDeliverTo');
const create = $('#mailboxDeliverCreate');
const link = $('#mailboxDeliverLink');

/** Late answers for another choice, or after the end, are dropped. */
const choices = newest();
let shown: MailboxActivation | undefined;

function say(words: string, isError = false): void {
  const line = $('#mailboxDeliverStatus');
  line.textContent = words;
  line.classList.toggle('error', isError);
}

export async function openMailboxDeliverDialog(): Promise<void> {
  const wanted = choices();
  resetMailboxDeliverResult();
  say('Loading mailboxes…');
  select.replaceChildren();
  openFloatingWindow($('#mailboxDeliverDialog'));
  try {
    const { profiles } = await readConfig();
    if (!wanted()) return;
    const nameOf = ([, { displayName, senderAddress }]: (typeof all)[number]): string => displayName || senderAddress;
    const all = Object.entries(profiles).filter(([, { senderAddress }]) => senderAddress);
    all.sort((one, other) => nameOf(one).localeCompare(nameOf(other)));
    select.replaceChildren(
      ...all.map(([id, { displayName, senderAddress }]) =>
        h('option', { value: id }, displayName && displayName !== senderAddress ? `${displayName} <${senderAddress}>` : senderAddress),
      ),
    );
    create.disabled = all.length === 0;
    if (all.length === 0) {
      say('No mailbox yet - create one first (+ New contact, tick "Provision a company mailbox" and save).');
      return;
    }
    if (profiles[mailbox.id]) select.value = mailbox.id;
    await describeMailboxDeliverSelection();
  } catch (failure) {
    if (wanted()) say((failure as Error).message, true);
  }
}

function resetMailboxDeliverResult(): void {
  shown = undefined;
  link.value = '';
  $('#mailboxDeliverResult').hidden = true;
  $('#mailboxDeliverNew').hidden = true;
  nameCreate();
}

function nameCreate(): void {
  create.textContent = shown ? 'Send this QR' : 'Create QR & send invitation';
}

const isSame = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** What the editor says of the person, where it shows them. */
const asTyped = (id: string) => (id && id === mailbox.id ? contactAsTyped() : undefined);
const inBook = (id: string) => state.contacts.find((contact) => contact.id === mailboxContactId(id));

async function describeMailboxDeliverSelection(): Promise<void> {
  const wanted = choices();
  resetMailboxDeliverResult();
  const id = select.value;
  const profile = config?.profiles[id];
  if (!profile) return;
  const account = config?.portalAccounts[id];
  const { emails = [] } = asTyped(id) ?? {};
  to.value =
    (correctedAddress(id) ?? profile.recoveryEmail) ||
    (emails.find(({ value }) => !isSame(value, profile.senderAddress))?.value.toLowerCase() ?? '');
  const isOut = account?.status === 'invited' && Date.parse(account.invitationExpiresAt ?? '') > Date.now();
  if (account?.status === 'active') say('In use.');
  else say(isOut ? 'A QR is already out for this mailbox. A new one replaces it.' : 'Not activated yet.');
  const addresses = $('#mailboxDeliverAddresses');
  addresses.textContent = `Comes with: ${profile.senderAddress}`;

  const { activation } = await api<{ activation?: MailboxActivation }>(invitationPath(id)).catch(() => ({ activation: undefined }));
  if (!wanted()) return;
  if (activation) {
    showMailboxDeliverResult(activation);
    const isActive = activation.status === 'active';
    const resets = isActive && mayRenewCode(state.identity, account) ? ' New QR resets the password.' : '';
    say(`${isActive ? 'In use. Send this QR again' : 'This QR is already out. Send it again'} - nothing changes.${resets}`);
  }
  const path = `/api/mailboxes/${encodeURIComponent(id)}/external-accounts`;
  const { accounts } = await api<{ accounts: { email: string; inHouse: boolean }[] }>(path).catch(() => ({ accounts: [] }));
  const linked = accounts.filter(({ inHouse }) => inHouse).map(({ email }) => email);
  if (wanted()) addresses.textContent = `Comes with: ${[profile.senderAddress, ...linked].join(', ')}`;
}

function showMailboxDeliverResult(activation: MailboxActivation): void {
  shown = activation;
  const { activationQrDataUrl: picture, activationUrl, invitationExpiresAt, status } = activation;
  $('#mailboxDeliverQr').src = picture;
  $('#mailboxDeliverSaveQr').href = picture;
  link.value = activationUrl;
  $('#mailboxDeliverSteps').replaceChildren(...deliverySteps(activation).map((step) => h('li', {}, step)));
  $('#mailboxDeliverExpiry').textContent =
    status === 'active'
      ? "The login page's QR - sending it changes nothing."
      : `Works once, until ${new Date(invitationExpiresAt).toLocaleString()}.`;
  $('#mailboxDeliverShare').hidden = !navigator.share;
  $('#mailboxDeliverResult').hidden = false;
  $('#mailboxDeliverNew').hidden = !mayRenewCode(state.identity, config?.portalAccounts[select.value]);
  nameCreate();
}

async function createMailboxDeliverQr(existing: boolean): Promise<void> {
  const id = select.value;
  if (!id) return;
  const wanted = choices();
  const button = existing || !shown ? create : $('#mailboxDeliverNew');
  const deliverTo = to.value.trim();
  const end = (): void => {
    setLoading(button, false);
    nameCreate();
  };
  setLoading(button, true, existing ? 'Sending…' : 'Creating…');
  const now = await readConfig().catch(() => config);
  const isActive = now?.portalAccounts[id]?.status === 'active';
  const address = now?.profiles[id]?.senderAddress || 'this mailbox';
  // Nobody is asked about a mailbox that is no longer chosen.
  if (!existing && isActive && (!wanted() || !confirm(`${address} is already in use. Reset its password and create a new QR?`))) {
    end();
    return;
  }
  try {
    if (id === mailbox.id && !existing) requireSamePerson();
    const activation = await makeActivation(id, { deliverTo, ...(existing ? { existing } : { reset: isActive }) });
    end();
    if (!wanted() || select.value !== id) return;
    showMailboxDeliverResult(activation);
    const made = existing ? 'Same QR' : 'QR ready';
    if (activation.notifyError)
      say(`${made}, but the email could not be sent: ${activation.notifyError} - send it by WhatsApp, Email or Copy link below.`, true);
    else if (deliverTo && activation.emailedTo.includes(deliverTo.toLowerCase()))
      say(`${made} - emailed to ${deliverTo}. You can also send it by WhatsApp below.`);
    else {
      const again = `enter the private email and ${existing ? 'send' : 'create'} it again`;
      const why = "no private email is filled in, and the new mailbox can't be opened before activation";
      say(`${made} - not sent to the person yet: ${why}. Send it by WhatsApp, Email or Copy link below, or ${again}.`, true);
    }
  } catch (failure) {
    end();
    const { message } = failure as Error;
    if (wanted()) say(message, true);
    else toast(`${address}: ${message}`, 'error');
  }
}

function mailboxDeliverMessage(): string {
  const profile = config?.profiles[select.value];
  if (shown && profile) return deliveryMessage(shown, profile, asTyped(select.value)?.firstName);
  toast('Create the QR first', 'error');
  return '';
}

function qrPicture(): File {
  const type = 'image/png';
  return new File([base64Blob({ contentBase64: shown!.activationQrDataUrl.split(',')[1], type })], 'ZUNT Land-QR.png', { type });
}

async function byEmail(): Promise<void> {
  const text = mailboxDeliverMessage();
  if (!text) return;
  const filling = { to: to.value.trim(), subject: 'Your ZUNT Land mailbox', text };
  const picture = qrPicture();
  // Some programs show no pictures between the words.
  await services.composer?.composeWith({ ...filling, files: [picture], cards: [picture] });
}

/** A phone passes picture and text on together. Elsewhere the chat opens with the text, and the picture waits to be pasted. */
async function byWhatsApp(): Promise<void> {
  const text = mailboxDeliverMessage();
  if (!text) return;
  const { mobilePhone, country } = normalizeContact(asTyped(select.value) ?? inBook(select.value));
  const phone = dialledPhone(mobilePhone || config?.profiles[select.value]?.phone || '', country);
  const picture = qrPicture();
  const shared = { text, files: [picture] };
  if (!matchMedia('(any-pointer: fine)').matches && navigator.canShare?.(shared)) {
    try {
      await navigator.share(shared);
      return;
    } catch (failure) {
      if ((failure as Error).name === 'AbortError') return;
    }
  }
  const copied = navigator.clipboard?.write([new ClipboardItem({ 'image/png': picture })]).then(
    () => true,
    () => false,
  );
  // Other browsers copy only while this page has the focus. Safari opens a window for a press, also a moment later, but not after a copy.
  await new Promise((copy) => setTimeout(copy, COPY_MS));
  if (phone) openWhatsApp(text, phone);
  else shareInWhatsApp(text);
  if (await copied) toast('The QR code is copied - paste it into the WhatsApp chat (Ctrl+V / ⌘V).');
}

select.addEventListener('change', () => void describeMailboxDeliverSelection());
create.addEventListener('click', () => void createMailboxDeliverQr(!!shown));
$('#mailboxDeliverNew').addEventListener('click', () => void createMailboxDeliverQr(false));
$('#mailboxDeliverClose').addEventListener('click', () => $('#mailboxDeliverDialog').close());
$('#mailboxDeliverDialog').addEventListener('close', () => void choices());
$('#mailboxDeliverCopy').addEventListener('click', async () => {
  if (await copyField(link)) toast('Link copied');
  else toast('Select the link and copy it', 'error');
});
$('#mailboxDeliverWhatsApp').addEventListener('click', () => void byWhatsApp());
$('#mailboxDeliverEmail').addEventListener('click', () => void byEmail().catch((failure: Error) => toast(failure.message, 'error')));
$('#mailboxDeliverShare').addEventListener('click', () => {
  const shared = { title: 'Your ZUNT Land mailbox', text: 'Open this to activate your mailbox:', url: link.value };
  void navigator.share(shared).catch(() => {});
});
