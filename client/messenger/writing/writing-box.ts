// The writing box with the reply or edit in progress. What is sent leaves the box at the press, and comes back to it when it could not go:
// into its own conversation, in front of whatever was written since.

import { $ } from '../dom.ts';
import type { ChatPlace } from '../place.ts';
import type { ChatDraft } from '../rules/records.ts';
import { state } from '../state.ts';
import { drawnView } from '../the-view.ts';

export interface Words {
  text: string;
  draft?: ChatDraft;
}

/** The conversation that is written in. */
let home: ChatPlace | undefined;
/** What stood in the box when the edit in progress began. */
let displaced = '';
/** Words that wait until their conversation is open again. */
const waiting = new Map<string, Words[]>();

const keyOf = ({ profile, target }: Pick<ChatPlace, 'profile' | 'target'>): string => `${profile} ${target}`;
const joined = (...texts: string[]): string => texts.filter(Boolean).join('\n');

function show(text: string, draft: ChatDraft | undefined): void {
  $('#teamMessageBody').value = text;
  state.messageDraft = draft;
  drawnView()?.showDraft();
}

/** Begins a reply, or an edit of `text`. Either ends what was in progress. */
export function beginDraft(draft: ChatDraft, text = ''): void {
  endDraft();
  const box = $('#teamMessageBody');
  displaced = draft.editing ? box.value : '';
  show(draft.editing ? text : box.value, draft);
}

/** Ends a reply, whose words stay, or an edit, which gives way to the words before it. */
export function endDraft(): void {
  if (!state.messageDraft) return;
  show(state.messageDraft.editing ? displaced : $('#teamMessageBody').value, undefined);
  displaced = '';
}

/** Takes what is to be sent out of the box. */
export function takeWords(): Words {
  const { messageDraft: draft } = state;
  const text = $('#teamMessageBody').value.trim();
  if (draft?.editing) endDraft();
  else show('', undefined);
  return { text, draft };
}

/** Gives back what could not be sent. */
export function returnWords(place: ChatPlace, words: Words): void {
  const { text, draft } = words;
  if (!text && !draft) return;
  const isEditing = !!state.messageDraft?.editing;
  if (!place.isOpen() || (isEditing && draft?.editing)) keep(place, words);
  else if (draft?.editing) beginDraft(draft, text);
  else if (isEditing) displaced = joined(text, displaced);
  else show(joined(text, $('#teamMessageBody').value), state.messageDraft ?? draft);
}

function keep(place: ChatPlace, words: Words): void {
  waiting.set(keyOf(place), [...(waiting.get(keyOf(place)) ?? []), words]);
}

/**
 * Another conversation is written in from now on. What was written as an edit goes to nobody else, and what waited for this conversation
 * comes back, unless the person is writing already.
 */
export function moveTo(place: ChatPlace): void {
  const before = state.messageDraft?.editing ? displaced : '';
  endDraft();
  if (before && home) {
    show('', undefined);
    keep(home, { text: before });
  }
  home = place;
  if ($('#teamMessageBody').value.trim()) return;
  const returning = waiting.get(keyOf(place)) ?? [];
  waiting.delete(keyOf(place));
  for (const words of returning) returnWords(place, words);
}
