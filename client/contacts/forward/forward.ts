// Passing a contact on: to a member as a card in the chat, by WhatsApp or e-mail, or to a phone's camera.
import { searchable } from '#page/rules/searchable.ts';
import './forward.css';
import { addToPage } from '#page/add-to-page.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { shareInWhatsApp } from '#page/own-windows/outside.ts';
import { avatar } from '#page/people/avatar.ts';
import { nameSpokenIn } from '#page/people/person.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { contactFaceKey, faceOf } from '../faces.ts';
import type { StoredContact } from '../rules/contact.ts';
import { cardLines, type ForwardedContactCard, vcardFileName } from '../rules/forwarding.ts';
import { canProvisionContacts } from '../rules/provisioning.ts';
import { state } from '../state.ts';

type Member = (typeof state.messageDirectory)[number];

const WAITS = [700, 2000];
const openings = newest();

/** What the server made of the contact; nothing until it has answered. */
let card: ForwardedContactCard | undefined;
let profile = '';
/** Why nobody is listed, until the members have come. */
let unread = '';
/** Whether the dialog still shows this opening. */
let isWanted = openings();

const name = h('p', { class: 'contact-forward-name' });
const lines = h('div', { class: 'contact-forward-lines' });
const words = 'Find an ZUNT member';
const search = h('input', { type: 'search', placeholder: words, 'aria-label': words, autocomplete: 'off', 'data-unkept': '' });
const members = h('div', { class: 'contact-forward-members', role: 'group', 'aria-label': 'ZUNT members' });
const way = (label: string, go: () => unknown): HTMLButtonElement =>
  h('button', { class: 'button', type: 'button', onclick: () => isCurrent() && go() }, label);
const ways = [way('WhatsApp', byWhatsApp), way('Email', byEmail), way('QR', byQr)];
const qr = h('img', { width: 220, height: 220, alt: "QR code: scan it with a phone's camera to save the contact" });
const figure = h('figure', { hidden: true }, qr, h('figcaption', {}, "Scan it with a phone's camera to save the contact."));
const deliver = h('button', { class: 'text-button', type: 'button', hidden: true, onclick: deliverMailbox }, 'Deliver a mailbox by QR');
const status = h('p', { class: 'contact-forward-status', role: 'status' });

const dialog = h(
  'dialog',
  { class: 'window floating-window contact-forward', 'aria-labelledby': 'contactForwardTitle' },
  h(
    'header',
    { class: 'bar' },
    h('h2', { id: 'contactForwardTitle' }, 'Forward contact'),
    h('span', { class: 'space' }),
    h('button', { class: 'icon-button', type: 'button', 'aria-label': 'Close', onclick: () => dialog.close() }, icon('i-x')),
  ),
  h(
    'div',
    { class: 'dialog-body' },
    name,
    lines,
    h('label', { class: 'search' }, icon('i-search'), search),
    members,
    h('div', { class: 'actions' }, ...ways),
    figure,
    deliver,
    status,
  ),
);
document.body.append(dialog);
search.addEventListener('input', () => {
  say('');
  renderMembers();
});
addToPage({ mailboxChanged: () => dialog.close() });

function deliverMailbox(): void {
  dialog.close();
  void services.contacts?.openMailboxDeliverDialog();
}

function say(text: string, isError = false): void {
  status.textContent = text;
  status.classList.toggle('error', isError);
}

/** Nothing of one mailbox is sent from another. */
function isCurrent(): boolean {
  if (state.profile !== profile) dialog.close();
  return state.profile === profile && !!card;
}

/** Opens the dialog for the contact that was open in the editor at the press. */
export async function openContactForward(contact: Partial<StoredContact> | undefined = state.editingContact): Promise<void> {
  isWanted = openings();
  const isLatest = isWanted;
  card = undefined;
  profile = state.profile;
  for (const button of ways) button.disabled = true;
  name.textContent = contact?.name ?? '';
  search.value = '';
  figure.hidden = true;
  deliver.hidden = !canProvisionContacts(state.identity);
  lines.replaceChildren();
  members.replaceChildren();
  openFloatingWindow(dialog);
  // On a touch screen the keyboard would cover the members.
  if (mayTakeKeyboard() && matchMedia('(pointer: fine)').matches) search.focus();
  if (!contact?.id) {
    say('Open a saved contact first, then forward it.', true);
    return;
  }
  say('One moment…');
  const body = JSON.stringify({ profile, contact: { ...contact, picture: faceOf(contactFaceKey(contact)) } });
  unread = state.messageDirectory.length === 0 ? 'One moment…' : '';
  const read = async (): Promise<void> => {
    const why = await services.messenger?.loadMessageDirectory().then(
      () => '',
      ({ message }: Error) => message,
    );
    if (isLatest()) unread = why ?? '';
  };
  const reading = unread && read();
  const make = () => api<ForwardedContactCard>('/api/contact-forward/card', { method: 'POST', body, goesAgain: true });
  try {
    const made = await retry(make, { waits: WAITS });
    if (!isLatest()) return;
    card = made;
  } catch (failure) {
    if (isLatest()) say((failure as Error).message, true);
    return;
  }
  for (const button of ways) button.disabled = false;
  const sender = nameSpokenIn(profile);
  name.textContent = sender && `Goes out as ${sender}`;
  lines.replaceChildren(...cardLines(card.contact).map((line) => h('span', {}, line)));
  await reading;
  if (!isLatest()) return;
  say('');
  renderMembers();
}

function renderMembers(): void {
  if (!card) return;
  const wanted = searchable(search.value.trim());
  const found = state.messageDirectory.filter(
    ({ blocked, name, address }) => !blocked && searchable(`${name} ${address}`).includes(wanted),
  );
  drawList(members, found, {
    key: ({ id }) => id,
    mark: ({ name, face }) => `${name}\n${face}`,
    draw: (member) =>
      h(
        'button',
        { type: 'button', onclick: ({ currentTarget }: Event) => sendTo(member, currentTarget as HTMLButtonElement) },
        avatar({ ...member, face: member.face || undefined }),
        h('span', {}, member.name),
      ),
  });
  if (found.length === 0) say(unread || (wanted ? 'No member found' : 'No other ZUNT member yet'));
}

async function sendTo({ id, name }: Member, button: HTMLButtonElement): Promise<void> {
  if (!isCurrent()) return;
  const isLatest = isWanted;
  const tell = (words: string, isError = false): void => {
    if (isLatest() && dialog.open) say(words, isError);
    else toast(words, isError ? 'error' : '');
  };
  const message = { profile, target: `direct:${id}`, contact: card!.contact };
  button.disabled = true;
  say(`Sending to ${name}…`);
  try {
    await postChatMessage(api, message);
    tell(`Sent to ${name} in Chat IXO.`);
  } catch (failure) {
    tell(`Not sent to ${name}: ${(failure as Error).message}`, true);
  } finally {
    button.disabled = false;
  }
}

const vcardFile = ({ contact, vcard }: ForwardedContactCard): File =>
  new File([vcard], vcardFileName(contact.name), { type: 'text/vcard' });

function byQr(): void {
  figure.hidden = !card!.qr;
  if (card!.qr) qr.src = card!.qr;
  say(card!.qr ? '' : 'This contact is too long for a QR code - send it in Chat IXO, by WhatsApp or by email.', true);
}

async function byEmail(): Promise<void> {
  const { contact } = card!;
  const files = [vcardFile(card!)];
  dialog.close();
  await services.composer?.composeWith({ subject: contact.name, text: cardLines(contact).join('\n'), cards: files });
}

async function byWhatsApp(): Promise<void> {
  figure.hidden = true;
  say('');
  const { contact } = card!;
  const shared = { title: contact.name, files: [vcardFile(card!)] };
  if (navigator.canShare?.(shared)) {
    try {
      await navigator.share(shared);
      return;
    } catch (failure) {
      if ((failure as Error).name === 'AbortError') return;
    }
  }
  shareInWhatsApp(cardLines(contact).join('\n'));
}
