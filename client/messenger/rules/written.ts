// What is written in a chat and has not gone yet. It belongs to its chat: it waits there while another is open, and over a reload.
import type { ChatDraft } from './records.ts';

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
}

export interface Written extends Words {
  /** While a message is edited: the words that its text took the place of. */
  before?: string;
  /** The files that wait with it, by their ids. */
  files?: readonly string[];
  /** It goes out encrypted, and no device keeps it: it is there for as long as the page. */
  sealed?: boolean;
}

export const NOTHING_WRITTEN: Written = { text: '' };

export const isNothing = ({ text, draft, before, files = [] }: Written): boolean =>
  !text.trim() && !draft && !before?.trim() && files.length === 0;

export const joined = (...texts: (string | undefined)[]): string => texts.filter((text) => text?.trim()).join('\n');

/** What could not be sent comes back in front of whatever was written since. */
export function withReturned(written: Written, words: Words): Written {
  const { text, draft, before } = written;
  if (draft?.editing) return { ...written, before: joined(words.text, before) };
  if (words.draft?.editing) return { ...written, text: words.text, draft: words.draft, before: text, tried: undefined };
  const isAlone = !text.trim();
  return { ...written, text: joined(words.text, text), draft: draft ?? words.draft, tried: isAlone ? words.tried : undefined };
}

export const contentOf = ({ text, draft }: Words, files: readonly { id: string }[]): string =>
  JSON.stringify([text, draft?.replyTo ?? '', ...files.map(({ id }) => id)]);
