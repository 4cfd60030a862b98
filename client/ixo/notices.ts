// He speaks up by himself when a letter waits for a signature, and when somebody asks through their own assistant.
import { newest } from '#ui/newest.ts';
import { writeBubble } from './bubble.ts';
import { callOver } from './call-over.ts';
import { activeProfile } from './conversation.ts';
import { ixoApi } from './ixo-api.ts';
import { resolveMailbox } from './mailbox.ts';
import { parts } from './parts.ts';
import { type PendingCountersignature, type RelayInbox, relayedLine, waitingLine } from './rules/notices.ts';
import { showBubble } from './talk.ts';

let waiting: PendingCountersignature | undefined;
let letterLine = '';
const letterChecks = newest();

/** The letter to which he leads. */
export const waitingLetter = (): string | undefined => waiting?.id;
export const letterWasShown = (): void => {
  waiting = undefined;
};

async function checkPendingCountersignatures(): Promise<void> {
  const isWanted = letterChecks();
  const { pendingCountersignatures: letters = [] } = await ixoApi<{ pendingCountersignatures?: PendingCountersignature[] }>(
    '/api/documents?pending=1',
  );
  if (!letters[0] || !isWanted()) return;
  waiting = letters[0];
  letterLine = waitingLine(letters);
  showBubble(letterLine);
}

/** Each question is handed out once, so one check runs at a time; the next one only where the first brought nothing. */
let isChecking = false;
let isAskedAgain = false;
async function checkRelayInbox(): Promise<void> {
  isAskedAgain = isChecking;
  if (isChecking) return;
  isChecking = true;
  const isTold = await askRelayInbox().catch(() => false);
  isChecking = false;
  if (isAskedAgain && !isTold) await checkRelayInbox();
}

async function askRelayInbox(): Promise<boolean> {
  const { profile, identityName } = await resolveMailbox();
  const before = activeProfile();
  const { messages } = await ixoApi<RelayInbox>(`/api/messages/relay-inbox?profile=${encodeURIComponent(profile)}`);
  // It is handed out only once.
  if (messages[0]) await callOver();
  if (!messages[0] || before !== activeProfile()) return false;
  const question = relayedLine(messages[0], identityName);
  const toSign = parts.bubble.matches('.is-visible') && parts.line.textContent === letterLine ? letterLine : '';
  showBubble(question);
  // Spoken already, but the question took its place.
  if (toSign) writeBubble(`${question} ${toSign}`, 'ixo');
  return true;
}

/**
 * Both are told in his one bubble. A letter is told again on the next page and a question never, so questions are asked for once the letters
 * are there. A visitor has neither, and hears nothing of it.
 */
let lettersTold = Promise.resolve();
function askForLetters(): void {
  lettersTold = callOver()
    .then(checkPendingCountersignatures)
    .catch(() => {});
}
const askForQuestions = (): unknown =>
  lettersTold
    .then(callOver)
    .then(checkRelayInbox)
    .catch(() => {});

export function startNotices(): void {
  addEventListener('ixo:signed-in', () => {
    // It was another person's, perhaps.
    waiting = undefined;
    askForLetters();
    askForQuestions();
  });
  addEventListener('ixo:profile-changed', askForQuestions);
  if (!document.documentElement.dataset.pageOwner) return;
  askForLetters();
  // The main page asks for its mailboxes first, and tells when they are there.
  if ((window as { zuntMailboxes?: unknown }).zuntMailboxes !== null) askForQuestions();
}
