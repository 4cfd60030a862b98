// What is written in a chat and has not gone yet. It belongs to its chat: it waits there while another is open, and over a reload.
import type { ChatDraft } from './records.ts';

/** So many characters the server takes at once. */
export const MOST_WORDS = 100_000;

/** One try to send it. The same words and files go out again under the same id, so that the server takes them once. */
export interface Try {
  id: string;
  /** What went, as `contentOf` gives it. */
  content: string;
}

export interface Words {
  text: string;
  /** The message that they answer, or that they change. */
  draft?: ChatDraft;
  /** They were sent before, and nobody knows whether they arrived. */
  tried?: Try;
  /** They go out encrypted, and no device keeps them: they are there for as long as the page. */
  sealed?: boolean;
}

/** What was taken out of the box to be sent. */
export interface TakenWords extends Words {
  /** What stood in the box from then on. */
  left?: string;
}

export interface Written extends Words {
  /** While a message is edited: the words that its text took the place of. */
  before?: string;
  /** The files that wait with it, by their ids. */
  files?: readonly string[];
  /** Edits that could not be made, while something else was begun in the box. */
  above?: readonly Words[];
}

export const NOTHING_WRITTEN: Written = { text: '' };

export const isNothing = ({ text, draft, before, above = [], files = [] }: Written): boolean =>
  !text.trim() && !draft && !before?.trim() && above.length === 0 && files.length === 0;

export const isSecret = ({ sealed, above = [] }: Written): boolean => !!sealed || above.some((words) => words.sealed);

export const joined = (...texts: (string | undefined)[]): string => texts.filter((text) => text?.trim()).join('\n');

/** What could not be sent comes back in front of whatever was written since. An edit takes nobody's place. */
export function withReturned(now: Written, { left = '', ...words }: TakenWords): Written {
  const { text, draft, before, above = [] } = now;
  const written: Written = { ...now, sealed: now.sealed || words.sealed };
  if (words.draft?.editing) {
    if (draft || text !== left) return { ...now, above: [...above, words] };
    return { ...written, text: words.text, draft: words.draft, before: text, tried: undefined };
  }
  if (draft?.editing) return { ...written, before: joined(words.text, before) };
  const isAlone = !text.trim();
  return { ...written, text: joined(words.text, text), draft: draft ?? words.draft, tried: isAlone ? words.tried : undefined };
}

export const contentOf = ({ text, draft }: Words, files: readonly { id: string }[]): string =>
  JSON.stringify([text, draft?.replyTo ?? '', ...files.map(({ id }) => id)]);
