// The bar that tells whom one answers or that one edits, and the marks by which the page shows the right buttons in the writing form.
import { api } from '#page/asking/api.ts';
import { nameSpokenIn } from '#page/people/person.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { writesByTouch } from '../phone.ts';
import { chatPlace } from '../place.ts';
import { state } from '../state.ts';

const canRecord = (): boolean => 'MediaRecorder' in window && !!navigator.mediaDevices?.getUserMedia;

/** Not every browser lets a field grow by itself with what is written. */
function fitWords(): void {
  const box = $('#teamMessageBody');
  // The assistant fits the box himself once he is there.
  if (CSS.supports('field-sizing', 'content') || box.style.maxHeight) return;
  const row = box.closest<HTMLElement>('.writing')!;
  // Nothing around moves while it is measured, or the conversation would leave its foot.
  row.style.height = `${row.offsetHeight}px`;
  box.style.height = 'auto';
  box.style.height = `${box.scrollHeight}px`;
  row.style.height = '';
}

export function composerState(): void {
  fitWords();
  const { classList } = $('#teamMessageForm');
  classList.toggle('can-record', canRecord() && chatPlace().target !== '');
  const hasFiles = !!$('#teamMessageAttachmentList').querySelector(':scope > :not(.is-leaving)');
  classList.toggle('is-empty', !$('#teamMessageBody').value.trim() && !hasFiles && !state.messageDraft?.editing);
}

/** To somebody outside the platform nothing goes encrypted, so the box doesn't say so there. */
function showSeal(): void {
  const isSealed = !!state.messageSealed && state.chatEntry?.kind !== 'contact';
  $('#chatSeal').setAttribute('aria-pressed', String(isSealed));
  $('#teamMessageForm').classList.toggle('is-sealed', isSealed);
  const name = nameSpokenIn(state.profile);
  // Longer, the name would have no room on a phone.
  const kind = isSealed ? (name ? 'Encrypted' : 'Encrypted message') : 'Message';
  $('#teamMessageBody').placeholder = kind + (name && ` as ${name}`);
}

export function showDraft(): void {
  composerState();
  showSeal();
  const { messageDraft: draft } = state;
  const bar = $('#chatReplyBar');
  bar.hidden = !draft;
  bar.classList.toggle('is-editing', !!draft?.editing);
  $('#chatReplyCancel').ariaLabel = draft?.editing ? 'Cancel the edit' : 'Cancel the reply';
  $('#chatReplyWho').textContent = draft?.who ?? '';
  $('#chatReplyWhat').textContent = draft?.what ?? '';
  bar.querySelector('.chat-reply-picture')?.remove();
  if (draft?.picture) bar.prepend(h('img', { class: 'chat-reply-picture', src: draft.picture, alt: '' }));
}

/** On a computer Enter sends, and breaks the line together with Shift. */
export function sendWithEnter(event: KeyboardEvent): void {
  // An input method takes the key to choose a word.
  const isForWords = event.isComposing || event.keyCode === 229;
  if (event.key !== 'Enter' || event.shiftKey || event.altKey || isForWords || event.defaultPrevented || writesByTouch()) return;
  event.preventDefault();
  $('#teamMessageForm').requestSubmit();
}

const TYPING_MS = 4000;
let typedAt = 0;

/** Tells the others that somebody writes, while that goes on. */
export function tellTyping(): void {
  const { profile, target } = chatPlace();
  if (!target || !$('#teamMessageBody').value.trim() || Date.now() - typedAt < TYPING_MS) return;
  typedAt = Date.now();
  api('/api/messages/typing', { method: 'POST', body: JSON.stringify({ profile, target }) }).catch(() => {});
}
