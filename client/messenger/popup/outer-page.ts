// The page that popups lie on. It may be another than the chat's own, and has no sheet of the chats.
import { pagesAround } from '#windows/frames.ts';

export type Page = Window & typeof globalThis;
export type Look = Partial<CSSStyleDeclaration>;

/** The outermost page of this site around the chat; its own when it stands alone. */
export const outerPage = (): Page => pagesAround().findLast((page) => page.document.body) as Page;

export function styled<Styled extends HTMLElement | SVGElement>(element: Styled, look: Look): Styled {
  Object.assign(element.style, look);
  return element;
}
