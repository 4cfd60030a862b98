// A text that is written or reworked by the platform's drafting service.

export const DRAFT_ACTIONS = ['draft', 'improve', 'formalize', 'shorten', 'reply', 'search'] as const;
export type DraftAction = (typeof DRAFT_ACTIONS)[number];

export interface ZuntDraftRequest {
  action: DraftAction;
  prompt: string;
  /** What is written so far. */
  context: string;
  /** Such as "business-letter". */
  format: string;
  profile: string;
  language: string;
}

export interface ZuntDraftReply {
  subject?: string;
  paragraphs: string[];
  /** For the person to look at. */
  notes?: string[];
}
