// The assistant as one script of its own. Every page of the site names it; it begins when the page stands (`pages/head.html`).
import { mount } from './mount.ts';
import style from './widget.css?inline';

/** Part of the script's address on every page, whatever release built it. */
const ADDRESS = '/ixo/widget';

const isMarkedWithout = (page: Document): boolean => page.body?.dataset.ixoMount === '0';

/** Does a page around this one show him already? */
function ixoAround(): boolean {
  for (let page: Window = window; page !== page.parent; ) {
    page = page.parent;
    try {
      const { document } = page;
      if (document.querySelector(`script[src*="${ADDRESS}"]`) && !isMarkedWithout(document)) return true;
    } catch {
      // Another site's page.
      return false;
    }
  }
  return false;
}

const { nonce = '' } = (document.currentScript as HTMLScriptElement | null) ?? {};
const begin = (): void => {
  // His own page always shows him, and brings his look itself.
  const isOwnPage = document.body.dataset.ixoWorkspace === '1';
  if (isMarkedWithout(document) || (!isOwnPage && ixoAround())) return;
  if (!isOwnPage) document.head.append(Object.assign(document.createElement('style'), { textContent: style, nonce }));
  mount(nonce);
};
if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', begin, { once: true });
else begin();
