// Markup of a few words with their looks, such as the lines of a signature: what else came along leaves its text behind.

const KEPT = new Set('A B BR DIV EM I LI OL P SPAN STRONG U UL'.split(' '));
const LINKS = /^(?:https?|mailto|tel):/i;
/** A style that fetches something, or runs it. */
const ACTIVE_STYLE = /(?:url|expression)\s*\(/i;

function mayStay(element: Element, name: string, value: string): boolean {
  if (name === 'style') return !ACTIVE_STYLE.test(value);
  return name === 'href' && (element.localName !== 'a' || LINKS.test(value));
}

export function restrictedMarkup(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  for (const element of body.querySelectorAll('*')) {
    if (KEPT.has(element.tagName)) {
      for (const { name, value } of [...element.attributes]) if (!mayStay(element, name, value)) element.removeAttribute(name);
    } else element.replaceWith(...element.childNodes);
  }
  return body.innerHTML;
}
