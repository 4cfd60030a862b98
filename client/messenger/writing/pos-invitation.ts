// Prepares an encrypted invitation to the shared demonstration of the card terminal. It stands in the writing box to be looked at, and
// leaves from there, to the conversation that it was prepared for and in no other way.
import { toast } from '#page/drawing/toast.ts';
import { guardAgainstAutofill } from '#page/forms/autofill-guard.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { openTarget } from '../place.ts';
import { state } from '../state.ts';
import { isPosDemo, offerPosDemo, POS_DEMO } from './pos-demo.ts';
import { writeWords } from './put-words.ts';
import { toggleSeal } from './writing-box.ts';

const invitationText = (password: string): string =>
  [
    'DEZEZir POS — Integration Preview',
    POS_DEMO,
    'External payment connections are disabled.',
    password ? `Access password: ${password}` : 'Ask me for the access password.',
  ].join('\n');

const isGuest = (): boolean => state.chatEntry?.kind === 'contact';
/** The conversations that an invitation was prepared for. */
const prepared = new Set<string>();
const hasFiles = (): boolean => state.messageAttachments.length > 0;

/** Only a page whose address asks for it has this panel. */
export function installPosDemoInvitation(): HTMLElement {
  const form = $('#teamMessageForm');
  const field = $('#teamMessageBody');
  const password = h('input', {
    class: 'input',
    type: 'password',
    maxlength: 128,
    autocomplete: 'off',
    placeholder: 'Access password (optional)',
    'aria-label': 'POS access password',
  });
  guardAgainstAutofill(password);
  const panel = h(
    'section',
    { class: 'chat-pos-invitation', 'aria-label': 'POS invitation' },
    h('p', {}, 'POS invitation · Choose an ZUNT conversation, then prepare the encrypted message.'),
    password,
    h('button', { class: 'button', type: 'button', onclick: prepare }, 'Prepare POS invitation'),
  );

  function prepare(): void {
    const target = openTarget();
    if (!target || isGuest()) {
      toast('Choose an ZUNT member or group first.', 'error');
      return;
    }
    if (field.value.trim() || state.messageDraft || hasFiles()) {
      toast('Send or clear the existing draft first.', 'error');
      return;
    }
    // Encrypted before it is written, so that the device never keeps a word of it.
    if (!state.messageSealed) toggleSeal();
    offerPosDemo(target);
    prepared.add(target);
    writeWords(invitationText(password.value));
    password.value = '';
    field.focus();
    toast('Invitation prepared. Check the recipient and press Send.');
  }

  field.addEventListener('input', () => {
    if (state.posDemoInvitationTarget === openTarget() && !field.value.trim() && !hasFiles()) offerPosDemo(undefined);
  });
  const stop = (event: Event, why: string): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
    toast(why, 'error');
  };
  // Looked at before the form sends.
  addEventListener(
    'submit',
    (event) => {
      if (event.target !== form) return;
      // Each chat keeps its own words, and with them the invitation that was prepared there.
      if (prepared.has(openTarget()) && field.value.includes(POS_DEMO)) offerPosDemo(openTarget());
      if (!isPosDemo(openTarget())) return;
      const isInItsPlace = !!state.messageSealed && !!openTarget() && openTarget() === state.posDemoInvitationTarget;
      if (!isInItsPlace || isGuest() || state.messageDraft?.editing)
        stop(event, 'Use an ZUNT conversation and enable message encryption before sending.');
    },
    { capture: true },
  );
  form.addEventListener(
    'click',
    (event) => {
      if (isPosDemo(openTarget()) && (event.target as Element).closest('[data-send-way]'))
        stop(event, 'Send this invitation inside Chat IXO.');
    },
    { capture: true },
  );
  form.before(panel);
  return panel;
}
