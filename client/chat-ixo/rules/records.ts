/** What the server can do for the chat's assistant. */
export interface ChatIxoStatus {
  /** Its language model is connected. */
  text: boolean;
  /** It writes down recorded speech. */
  listen: boolean;
  /** It has a voice of its own. */
  speak: boolean;
}

export const REWRITINGS = ['improve', 'rewrite', 'translate'] as const;
export type Rewriting = (typeof REWRITINGS)[number];

/** How the two sides of a conversation write: their last messages, oldest first. */
export interface Samples {
  style: string[];
  heard: string[];
}

export type ChatIxoAssist = Samples &
  (
    | { task: 'languages' }
    | {
        task: Rewriting;
        text: string;
        /** The other side's, or empty. */
        language: string;
      }
  );

export interface LanguagesAnswer {
  mine?: string;
  other?: string;
}

export interface RewritingAnswer {
  text: string;
  /** What it is written in. */
  language?: string;
}
