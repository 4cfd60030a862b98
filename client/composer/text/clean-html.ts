// Markup that was kept somewhere, on its way into the message. A draft can come from another mail program, uncleaned.
import { outsideId } from '#mail/rules/outside-ids.ts';

const GONE = 'script, iframe, object, embed, style, link, meta, form, input, button, svg, math, template, base, frame, frameset, noscript';
const ADDRESSES = new Set(['href', 'src', 'action', 'background', 'poster', 'srcset', 'formaction', 'xlink:href']);
const SAFE = /^(?:https?:|mailto:|tel:|data:image\/|cid:|#)/i;
/** A page of ours opened by a click in a mail would act for the reader; its pictures only show. */
const OWN_PICTURE = /^\/(?!\/)/;

/** Prepares markup while nothing of it can load or act yet. */
export function cleanHtml(html: string): DocumentFragment {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const element of body.querySelectorAll(GONE)) element.remove();
  for (const element of body.querySelectorAll('*')) {
    for (const { name, value } of [...element.attributes]) {
      const address = value.trim();
      const isSafe = SAFE.test(address) || (element.tagName === 'IMG' && name === 'src' && OWN_PICTURE.test(address));
      // An element with an id or a name of the page's own would be found in its place.
      if (name === 'id') element.id = outsideId(value);
      else if (/^(?:on|name$)/i.test(name) || (ADDRESSES.has(name.toLowerCase()) && !isSafe)) element.removeAttribute(name);
      else if (name === 'href' && /^#./.test(address)) element.setAttribute(name, `#${outsideId(address.slice(1))}`);
    }
  }
  const clean = document.createDocumentFragment();
  clean.append(...body.childNodes);
  return clean;
}
