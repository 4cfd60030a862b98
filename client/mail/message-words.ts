// An HTML mail as its words alone, for one that no browser gets to the end of.
import { h } from '#ui/h.ts';
import type { MailMessage } from './rules/records.ts';

export async function showMessageWords(place: HTMLElement, { preview, body }: MailMessage, showAll: () => void): Promise<void> {
  const words = h('div', { class: 'plain-message' }, preview);
  const note = h('p', { class: 'quiet held-up' }, 'This message stopped the page when it was opened last, so here are its words alone.');
  note.append(h('button', { class: 'button', type: 'button', onclick: showAll }, 'Show all of it'));
  place.replaceChildren(note, words);
  const [{ withKeptMeaning }, { sanitizeRichText }] = await Promise.all([import('./rules/kept-meaning.ts'), import('./rules/sanitise.ts')]);
  const { plain } = sanitizeRichText(withKeptMeaning(body.content), preview, {
    allowEmpty: true,
    maxHtmlCharacters: Number.POSITIVE_INFINITY,
    maxBodyCharacters: Number.POSITIVE_INFINITY,
  });
  words.textContent = plain;
}
