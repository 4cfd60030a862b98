// One turn with the assistant's server, as every page that talks to it sends and reads it.

import type { ContactAction } from '#contacts/rules/assistant.ts';
import type { LetterAction } from '#letter/rules/action-texts.ts';

export interface IxoTurn {
  role: 'user' | 'assistant';
  content: string;
}

export interface IxoAttachment {
  name: string;
  contentType: string;
  /** The whole file. */
  contentBase64: string;
}

/** `guide` is help with the platform; the others name the task in front of the person. */
type IxoMode = 'guide' | 'assistant' | 'compose' | 'team-message' | 'letter' | 'contact';

/** On a line that gives no answer he hears nothing else for so long. */
export const ANSWERED_WITHIN_MS = 60_000;

/** The body of a POST to `/api/ixo/command`. */
export interface IxoCommandRequest {
  message: string;
  /** At most eight, oldest first, without this message. */
  history: IxoTurn[];
  mode: IxoMode;
  /** The path of the page that he stands on. */
  area?: string;
  pageContext?: object;
  attachment?: IxoAttachment;
  profile?: string;
}

export interface IxoPreviewInfo {
  title?: string;
  summary?: string;
}

/** What waits for a tap: it concerns an article of the press. */
export interface IxoPendingAction {
  action: 'publish' | 'unpublish' | 'delete';
  slug: string;
  headline: string;
}

/** A report to the support, sent as it is once the person confirmed it. */
export interface IxoFeedbackDraft {
  /** "bug" or anything else: a suggestion. */
  category: string;
  area: string;
  title: string;
  description: string;
}

export interface IxoFeedbackReceipt {
  reference: string;
  status: 'received';
}

/** A word to pass on to somebody of the team. */
export interface IxoMessengerAction {
  recipientName: string;
  /** After the question which of several people of one name was meant. */
  recipientAddress?: string;
  message: string;
}

/** What a page writes into the text that the person is working on. */
export type PageAction =
  { tool: 'apply_compose_content'; bodyHtml: string; subject?: string } | { tool: 'apply_team_message_content'; body: string };

/** What the person is writing on the page. */
export type PageContext =
  { mode: 'compose'; context: { subject: string; bodyHtml: string } } | { mode: 'team-message'; context: { body: string } };

export interface IxoCommandReply {
  reply: string;
  language?: string;
  voiceAction?: unknown;
  /** The id of a route, never an address. */
  preview?: string;
  previewInfo?: IxoPreviewInfo;
  previewConfirm?: boolean;
  feedbackDraft?: IxoFeedbackDraft;
  pendingAction?: IxoPendingAction;
  messengerAction?: IxoMessengerAction;
  pageAction?: PageAction;
  letterAction?: LetterAction;
  contactAction?: ContactAction;
}

/** What `/api/ixo/learning` is told of a public place: which way led there. */
export interface IxoLearning {
  topic: string;
  event: 'open' | 'quick-question';
}

export const HISTORY_LENGTH = 8;
