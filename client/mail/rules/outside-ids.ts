// HTML from outside that is put into our own page brings ids with it. An id makes an element findable for our controls and names
// a property of the window, so that a mail could pass off its own element as a part of the page. With this in front it can't.
import { replaceTags } from './html-tokens.ts';

const OUTSIDE = 'from-mail-';

export const outsideId = (id: string): string => (id.startsWith(OUTSIDE) ? id : OUTSIDE + id);

/** Sanitised HTML with its ids, and the links that lead to them, moved out of the page's way. */
export function withOutsideIds(html: string): string {
  return replaceTags(html, (tag) =>
    // Every value is read whole, so that words in one are not taken for an attribute.
    tag.replace(/ ([\w-]+)="([^"]*)"/g, (attribute, name: string, value: string) => {
      if (name === 'id') return ` id="${outsideId(value)}"`;
      return name === 'href' && /^#./.test(value) ? ` href="#${outsideId(value.slice(1))}"` : attribute;
    }),
  );
}
