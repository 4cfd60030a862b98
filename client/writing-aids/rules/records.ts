export interface SpellingAnswer {
  /** Each word exactly as it stands in the text. */
  corrections: { word: string; suggestion: string }[];
}

export type PolishTask = 'improve' | 'rewrite' | 'translate';
export interface PolishAnswer {
  /** As many as were sent, in the same order. */
  blocks: string[];
  language?: string;
}
