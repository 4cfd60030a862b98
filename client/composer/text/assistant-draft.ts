// The assistant drafts the message from an instruction. What stood there before comes back with one press.

import { requestZuntDraft, WROTE_ON } from '#page/asking/zunt-draft.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import type { DraftAction } from '#page/rules/zunt-draft.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { isShown, noteEdit, shownMessage } from '../message.ts';
import { recipientFieldValue } from '../people/recipients.ts';
import { applyComposeFont, composeText, forgetComposeSelection } from './editor.ts';
import { keepForUndo } from './snapshot.ts';

function showActivity(kind: 'working' | 'complete' | 'error', words: string): void {
  const line = $('#composeAiActivity');
  line.className = `compose-ai-activity ${kind}`;
  line.textContent = words;
  line.hidden = false;
}

function contextFor(action: DraftAction): string {
  const { selected } = state;
  const answered = action === 'reply' && selected;
  const message = answered ? ('body' in selected ? (services.mail?.plainBody(selected) ?? '') : selected.preview) : composeText();
  return [
    `Recipient: ${recipientFieldValue('composeTo') || 'not yet specified'}`,
    `Subject: ${$('#composeSubject').value.trim() || 'not yet specified'}`,
    message && `Current or original message:\n${message}`,
  ]
    .filter(Boolean)
    .join('\n\n');
}

export async function composeWithZunt(action: DraftAction = 'draft'): Promise<void> {
  const message = shownMessage();
  if (!message) return;
  const usual = action === 'improve' ? 'Improve the text while preserving every fact.' : 'Draft a professional business email.';
  const prompt = $('#composeAiPrompt').value.trim() || usual;
  const button = $('#composeAiButton');
  const before = { subject: $('#composeSubject').value, text: composeText() };
  showActivity('working', `Instruction received: ${prompt}`);
  setLoading(button, true, 'Z.U.N.T is drafting…');
  try {
    const asked = { action, prompt, context: contextFor(action), format: 'business-letter', profile: message.profile };
    const { subject = '', paragraphs, notes = [] } = await requestZuntDraft(asked);
    // Another message stands there by now.
    if (!isShown(message)) return;
    if (composeText() !== before.text) return showActivity('error', WROTE_ON);
    keepForUndo();
    applyComposeFont();
    forgetComposeSelection();
    $('#composeBodyEditor').replaceChildren(...paragraphs.map((paragraph) => h('p', {}, paragraph)));
    if ($('#composeSubject').value === before.subject) $('#composeSubject').value = subject;
    $('#composeBody').value = paragraphs.join('\n\n');
    noteEdit();
    const review = notes.length > 0 ? `Draft ready. Please review: ${notes.join(' ')}` : undefined;
    showActivity('complete', review ?? 'Business letter ready: review the subject and formatted paragraphs before sending.');
    toast('Z.U.N.T draft is ready for your review');
  } catch (failure) {
    const { message: reason } = failure as Error;
    showActivity('error', `Z.U.N.T could not complete this instruction: ${reason}`);
    toast(reason, 'error');
  } finally {
    setLoading(button, false);
  }
}

/** A quick action is what the large button repeats. */
export function runQuickAction(action: DraftAction): Promise<void> {
  const prompt = $('#composeAiPrompt');
  $('#composeAiButton').dataset.action = action;
  if (action === 'reply' && !prompt.value.trim()) prompt.value = 'Draft a concise, professional reply.';
  return composeWithZunt(action);
}
