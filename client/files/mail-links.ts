// Links of a received message open whole web addresses in a window of their own, and do nothing else.
import { findOutside } from '#page/drawing/outside-document.ts';
import { copyField } from '#page/forms/copy-field.ts';
import { h } from '#ui/h.ts';
import { listWebLinks, safeWebAddress, type WebLink } from './rules/web-links.ts';

export function bindMailWebLinks(document: Document): void {
  const follow = (event: MouseEvent): void => {
    if (event.defaultPrevented || event.button > 1) return;
    // Asked of the prototype: a form of the mail may name a field `closest`.
    const link: Element | null = Element.prototype.closest.call(event.target, 'a[href], area[href]');
    const address = link?.getAttribute('href') ?? '';
    if (!link || link.hasAttribute('download') || address.trim().startsWith('#')) return;
    event.preventDefault();
    if (event.isTrusted) openAddress(address);
  };
  const [root] = findOutside(document, 'html');
  root?.addEventListener('click', follow);
  root?.addEventListener('auxclick', follow);
  showLinks(document);
}

function openAddress(address: string): void {
  const url = safeWebAddress(address);
  if (url) window.open(url.href, '_blank', 'noopener,noreferrer');
}

function showLinks(mail: Document): void {
  const frame = [...document.querySelectorAll<HTMLIFrameElement>('.message-frame')].find(({ contentDocument }) => contentDocument === mail);
  if (!frame) return;
  frame.parentElement?.querySelector('.zunt-mail-link-actions')?.remove();
  const elements = findOutside(mail, 'a[href]:not([download]), area[href]:not([download])');
  const links = listWebLinks(elements.map((element) => ({ address: element.getAttribute('href') ?? '', label: labelOf(element) })));
  if (links.length === 0) return;
  frame.before(
    h('details', { class: 'zunt-mail-link-actions' }, h('summary', {}, `Links (${links.length})`), h('ul', {}, links.map(linkRow))),
  );
}

const labelOf = (element: HTMLElement): string =>
  element.textContent?.trim() ||
  element.getAttribute('aria-label') ||
  element.getAttribute('alt') ||
  element.querySelector('img')?.alt ||
  '';

function linkRow({ address, name }: WebLink): HTMLElement {
  const field = h('input', {
    class: 'input',
    value: address,
    readonly: true,
    hidden: true,
    dir: 'ltr',
    'aria-label': 'Complete link address',
    autocomplete: 'off',
    spellcheck: 'false',
  });
  const copy = async (event: Event): Promise<void> => {
    if (!event.isTrusted) return;
    field.hidden = false;
    if (!(await copyField(field))) return;
    button.textContent = 'Copied';
    button.focus();
    field.hidden = true;
  };
  const button = h('button', { class: 'button', type: 'button', onclick: (event) => void copy(event) }, 'Copy link');
  const open = h('button', { class: 'button', type: 'button', onclick: (event) => event.isTrusted && openAddress(address) }, 'Open link');
  return h('li', {}, h('span', { title: address }, name), open, button, field);
}
