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
        /** What was heard: to be rendered, or an order to IXO. */
        task: 'interpret' | 'command';
        text: string;
        mine: string;
        other: string;
      }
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

export interface InterpretAnswer {
  text: string;
  /** The names of the language heard and of the one that it is rendered into. */
  from?: string;
  into?: string;
}

export interface CommandAnswer {
  action?: 'interpret' | 'translate' | 'improve' | 'search' | 'send' | 'stop';
  language?: string;
  other?: string;
  query?: string;
  text?: string;
}

export interface HeardAnswer {
  text: string;
}
