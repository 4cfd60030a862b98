// The assistant's conversation about the address book: he looks for people, opens and fills cards, and hears what came of it.
import './assistant.css';
import { ANSWERED_WITHIN_MS, type IxoCommandReply, type IxoCommandRequest, type IxoTurn } from '#ixo/rules/records.ts';
import { addToPage } from '#page/add-to-page.ts';
import { api } from '#page/asking/api.ts';
import { changeIxoVoice, sayThroughIxo } from '#page/drawing/ixo-figure.ts';
import { launchQuery } from '#page/page-flags.ts';
import { h } from '#ui/h.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { fillOpenCard } from '../contact-form.ts';
import { $ } from '../dom.ts';
import { isChanged, openContactEditor, openNewContact, saveOpenCard } from '../editor.ts';
import { openCard } from '../open-card.ts';
import { type ContactAction, isContactActionOrdered, SHALL_FILL, SHALL_SAVE, searchOutcome } from '../rules/assistant.ts';
import { matchContacts } from '../rules/contact-list.ts';
import { state } from '../state.ts';

const MOST_TURNS = 8;
const MOVED_ON = "I couldn't do that: another card has been opened or closed since.";
/** Two people on one card would be neither. */
const BEGUN = 'There is a new contact that was begun before. It stands there again, to be saved or cancelled first.';

let history: IxoTurn[] = [];
/** What the person said last themselves, and his question before it: he changes a card at nothing else. */
let own = { said: '', question: '' };
let busy = false;
let greeted = false;
/** Whom he was told of last; nobody else is opened for him. */
let lastSearch: readonly string[] = [];

function appendContactIxoMessage(text: string, from: 'ixo' | 'user' = 'ixo'): void {
  const log = $('#contactIxoLog');
  log.append(h('p', { class: `letter-ixo-message letter-ixo-message-${from}` }, text));
  log.scrollTop = log.scrollHeight;
  if (from === 'ixo') sayThroughIxo(text);
}

/** He asks, and the next turn answers. */
function ask(question: string): void {
  history = [...history, { role: 'assistant', content: question } satisfies IxoTurn].slice(-MOST_TURNS);
  appendContactIxoMessage(question);
}

function say(text: string, kind: '' | 'working' | 'error' = ''): void {
  $('#contactAiStatus').textContent = text;
  $('#contactAiStatus').className = `letter-ai-status ${kind}`.trim();
}

function setBusy(isBusy: boolean): void {
  busy = isBusy;
  $('#contactIxoInput').disabled = isBusy;
  $('#contactIxoSend').disabled = isBusy;
}

/** The card that he opened or began himself, or was told of. */
let known: ReturnType<typeof openCard>;
/** Somebody opened another card by hand: what is said of a person by name may be about somebody else than it shows. */
function noteCard(): void {
  const card = openCard();
  if (card && card !== known)
    history = [...history, { role: 'user', content: `Opened ${card.contact?.name || 'a card'} by hand.` } satisfies IxoTurn].slice(
      -MOST_TURNS,
    );
  known = card;
}

/** Sends one turn; false when there is nothing to send, or another one runs. What he is only told does not stand in the log. */
export async function submitContactIxoMessage(text: string, { silent = false } = {}): Promise<boolean> {
  const message = text.trim();
  const { profile } = state;
  if (!message || busy || !profile) return false;
  if (!silent) {
    noteCard();
    own = { said: message, question: history.findLast(({ role }) => role === 'assistant')?.content ?? '' };
    appendContactIxoMessage(message, 'user');
  }
  const { said, question } = own;
  const request: IxoCommandRequest = { message, history, mode: 'contact', profile };
  const card = openCard();
  let action: ContactAction | undefined;
  setBusy(true);
  say('IXO is thinking...', 'working');
  try {
    const answer = await api<IxoCommandReply>('/api/ixo/command', {
      method: 'POST',
      body: JSON.stringify(request),
      signal: AbortSignal.timeout(ANSWERED_WITHIN_MS),
    });
    if (state.profile === profile) {
      const reply = String(answer.reply ?? '');
      const turns: IxoTurn[] = [
        { role: 'user', content: message },
        { role: 'assistant', content: reply },
      ];
      history = [...history, ...turns].slice(-MOST_TURNS);
      if (answer.voiceAction) changeIxoVoice();
      appendContactIxoMessage(reply);
      say('');
      action = answer.contactAction;
    }
  } catch (failure) {
    if (state.profile === profile) {
      appendContactIxoMessage(`I couldn't do that: ${(failure as Error).message}`);
      say(`IXO could not complete this instruction: ${(failure as Error).message}`, 'error');
    }
  } finally {
    setBusy(false);
  }
  if (!action) return true;
  // What was said of one card is true of no other.
  if (action.tool !== 'search_contacts' && openCard() !== card) await tell(MOVED_ON, profile);
  else if (isContactActionOrdered(action, said, question)) await handleContactIxoAction(action, profile);
  else ask(action.tool === 'save_contact' ? SHALL_SAVE : SHALL_FILL);
  return true;
}

async function handleContactIxoAction(action: ContactAction, profile: string): Promise<void> {
  const outcome = await carryOut(action);
  known = openCard();
  // The card that he opened lies below his words: a phone's Back puts these away first, also while he goes on.
  if (section.classList.contains('is-open')) {
    logStep(false);
    logStep(true);
  }
  if (outcome) await tell(outcome, profile);
}

async function tell(outcome: string, profile: string): Promise<void> {
  if (state.profile === profile) await submitContactIxoMessage(outcome, { silent: true });
}

/** What he is told of it. Nothing, when the person stays with the card that they are changing. */
async function carryOut(action: ContactAction): Promise<string | undefined> {
  switch (action.tool) {
    case 'search_contacts': {
      const query = action.query ?? '';
      const { ids, words } = searchOutcome(query, matchContacts(state.contacts, query));
      lastSearch = ids;
      return words;
    }
    case 'select_contact': {
      const contact = lastSearch.includes(action.contactId) && state.contacts.find(({ id }) => id === action.contactId);
      if (!contact) return "I couldn't find that contact any more - could you search again?";
      return openContactEditor(contact, { isTalking: true }) ? `Opened ${contact.name}. What would you like to change?` : undefined;
    }
    case 'start_new_contact':
      if (!openNewContact({ isTalking: true })) return undefined;
      return isChanged() ? BEGUN : "Great, what's their name?";
    case 'fill_fields':
      if (!openCard()) {
        openNewContact({ isTalking: true });
        if (isChanged()) return BEGUN;
      }
      fillOpenCard(action.fields);
      return 'Filled that in - what else can you tell me about them?';
    case 'save_contact':
      return save();
  }
}

async function save(): Promise<string> {
  if (!openCard()) return "There's no contact open to save yet - want to search for someone or start a new one?";
  try {
    const name = await saveOpenCard();
    return name === undefined
      ? "I couldn't save that: something in the card needs a look first."
      : `Saved - ${name} is in your contacts now.`;
  } catch (failure) {
    return `I couldn't save that: ${(failure as Error).message}`;
  }
}

/** Called whenever the address book opens. In a window that a letter opened, its assistant has just said what to do there. */
export function greetContactIxo(): void {
  if (greeted || !state.profile || launchQuery.get('for') === 'letter') return;
  greeted = true;
  appendContactIxoMessage('Find or add a contact.');
}

/** What was said shows while somebody writes to him, until they turn to something else. */
const section = document.querySelector<HTMLElement>('.contact-ixo-section')!;
const logStep = stepWhileOpen(() => showLog(false));
function showLog(shown: boolean): void {
  section.classList.toggle('is-open', shown);
  logStep(shown);
}

addToPage({
  controls: [
    {
      control: '#contactIxoForm',
      event: 'submit',
      async action(event) {
        event.preventDefault();
        const field = $('#contactIxoInput');
        const text = field.value;
        field.value = '';
        showLog(true);
        const isThere = stillThere();
        await submitContactIxoMessage(text);
        // Who talks to him goes on talking; on a phone the keyboard would cover the card.
        if (isThere() && matchMedia('(pointer: fine)').matches && section.classList.contains('is-open'))
          field.focus({ preventScroll: true });
      },
    },
    { control: '#contactIxoInput', event: 'click', action: () => showLog(true) },
    { control: '#contactIxoInput', event: 'input', action: () => showLog(true) },
    {
      control: '#contactIncubatorDialog',
      event: 'pointerdown',
      action: ({ target }) => !section.contains(target as Node) && showLog(false),
    },
    { control: '#contactIncubatorDialog', event: 'close', action: () => showLog(false) },
    {
      control: '#contactIxoInput',
      event: 'keydown',
      action(event) {
        const { key } = event as KeyboardEvent;
        if (!section.classList.contains('is-open') || (key !== 'Escape' && key !== 'Tab')) return;
        // The window stays.
        if (key === 'Escape') event.preventDefault();
        showLog(false);
      },
    },
  ],
  mailboxChanged() {
    history = [];
    lastSearch = [];
    greeted = false;
    $('#contactIxoLog').replaceChildren();
    say('');
    if ($('#contactIncubatorDialog').open) greetContactIxo();
  },
});
