// What the conversation holds. An answer that began in another conversation, or for another mailbox, is dropped.
import { HISTORY_LENGTH, type IxoAttachment, type IxoTurn } from './rules/records.ts';

export const conversation = {
  history: [] as readonly IxoTurn[],
  /** Help with the platform, or the task on the page. */
  taskMode: false,
  /** The page whose own assistant, such as the letter's, has asked something through him. */
  pageAsked: undefined as Window | undefined,
  /** What waits to be confirmed was asked just now, so a spoken or written yes does it too. */
  takesWords: false,
  /** Raised by every new beginning. */
  generation: 0,
  /** A turn runs. */
  busy: false,
  /** What the server is being asked. */
  asked: '',
  /** A confirmed report is being sent. */
  feedbackSubmitting: false,
  /** A chosen file is being read. */
  attachmentLoading: false,
  /** Turns with words that were pasted: they may be somebody else's. */
  pasted: new Set<string>(),
  /** Goes with the next turn. */
  attachment: undefined as IxoAttachment | undefined,
};

export const isOccupied = (): boolean => conversation.busy || conversation.feedbackSubmitting || conversation.attachmentLoading;

let takeNext = (): void => {};
/** What he heard while he was occupied comes next. */
export const whenFree = (next: () => void): void => {
  takeNext = next;
};
export const isFreeAgain = (): void => {
  if (!isOccupied()) takeNext();
};

export function addToHistory(...turns: IxoTurn[]): void {
  conversation.history = [...conversation.history, ...turns].slice(-HISTORY_LENGTH);
}

export const said = (message: string, reply: string): void =>
  addToHistory({ role: 'user', content: message }, { role: 'assistant', content: reply });

/** The mailbox that the page works as; '' where it has none. */
export const activeProfile = (): string => document.body.dataset.ixoProfile ?? '';

/** A sign-in covers the page. */
export const isSignInShown = (): boolean => document.body.classList.contains('login-active');

/** Is what began now still wanted later? Asked after each wait. */
export function sameConversation(): () => boolean {
  const { generation } = conversation;
  const profile = activeProfile();
  return () => generation === conversation.generation && profile === activeProfile();
}
