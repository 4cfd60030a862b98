// The pages of a letter: each is a letterhead's picture with a text over it that can be written in.
import './pages.css';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { loadLetterImage } from './letter-images.ts';

/** What stands in a page's text side by side. Anything else there is loose and gets a paragraph. */
export const LETTER_BLOCK_TAGS = new Set(['P', 'DIV', 'UL', 'OL', 'BLOCKQUOTE', 'TABLE', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'HR']);

/** The column that holds the pages. */
export const letterColumn = (): HTMLElement => $('#letterDocument').closest<HTMLElement>('.letter-canvas')!;

/** Asked at each keystroke, so without a search through what is written. */
export const letterPages = (): HTMLElement[] =>
  (Array.from(letterColumn().children) as HTMLElement[]).filter(({ classList }) => classList.contains('letter-page'));

export const bodyOf = (page: HTMLElement): HTMLElement => page.querySelector<HTMLElement>('.letter-page-body')!;

/** The text of each page, in their order. */
export const letterPageBodies = (): HTMLElement[] => letterPages().map(bodyOf);

export const pageOf = (body: Element): HTMLElement => body.closest<HTMLElement>('.letter-page')!;

/** Pixels of the screen for one of the page's own. */
export const zoomOf = (page: HTMLElement): number => page.getBoundingClientRect().width / page.offsetWidth || 1;

/** What is placed on a page beside its text. */
export const placedOnPage = (page: Element): HTMLElement[] => [...page.querySelectorAll<HTMLElement>(':scope > .letter-placed-asset')];

export const emptyParagraph = (): HTMLParagraphElement => h('p', {}, h('br'));

/** A new page, which is not in the column yet. */
function createLetterPageShell(index: number): HTMLElement {
  const page = h(
    'article',
    { class: 'letter-page' },
    h('img', { class: 'letterhead-template', alt: '', hidden: true }),
    h(
      'div',
      {
        class: 'letter-page-body',
        contenteditable: 'true',
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-describedby': 'letterPageKeys',
        spellcheck: 'true',
      },
      emptyParagraph(),
    ),
    h('div', { class: 'letter-footer-pagenum', hidden: true }, h('small')),
  );
  nameLetterPage(page, index);
  return page;
}

/** The text of a page; pages are added until it exists. Their letterhead comes with `syncLetterPageBackgrounds`. */
export function ensureLetterPageBody(index: number): HTMLElement {
  const bodies = letterPageBodies();
  for (let next = bodies.length; next <= index; next += 1) {
    const page = createLetterPageShell(next);
    letterColumn().append(page);
    bodies.push(bodyOf(page));
  }
  return bodies[index]!;
}

/** Puts empty pages behind this one. What is placed on the later pages keeps its page number. */
export function insertLetterPages(index: number, count: number): HTMLElement[] {
  const pages = letterPages();
  const placed = pages.map(placedOnPage);
  const added = Array.from({ length: count }, (_, further) => createLetterPageShell(index + 1 + further));
  pages[index]!.after(...added);
  for (const [number, page] of letterPages().entries()) {
    if (number <= index) continue;
    page.append(...(placed[number] ?? []));
    nameLetterPage(page, number);
  }
  return added.map(bodyOf);
}

function nameLetterPage(page: HTMLElement, index: number): void {
  page.setAttribute('aria-label', `Editable letter page ${index + 1}`);
  bodyOf(page).setAttribute('aria-label', `Letter content, page ${index + 1}`);
}

/** Every page's text becomes one empty paragraph. */
export function emptyLetterPages(): void {
  for (const body of letterPageBodies()) body.replaceChildren(emptyParagraph());
}

/** Shows the letterhead's page that belongs to this one. */
export async function applyLetterPageBackground(page: HTMLElement, index: number): Promise<void> {
  const { letterTemplatePageImages: pictures } = state;
  const source = pictures[Math.min(index, pictures.length - 1)] ?? '';
  const picture = page.querySelector<HTMLImageElement>(':scope > .letterhead-template')!;
  picture.hidden = !source;
  if (source) {
    if (source !== picture.getAttribute('src')) picture.src = source;
    // Also where it stands already: the line may have lost it.
    await setLetterPageAspect(page, source);
  } else {
    picture.removeAttribute('src');
    page.style.removeProperty('--letter-page-aspect');
  }
}

/** The paper takes the shape of its letterhead. */
async function setLetterPageAspect(page: HTMLElement, source: string): Promise<void> {
  const { naturalWidth, naturalHeight } = await loadLetterImage(source);
  const isShown = page.querySelector(':scope > .letterhead-template')?.getAttribute('src') === source;
  if (isShown && naturalWidth && naturalHeight) page.style.setProperty('--letter-page-aspect', `${naturalWidth / naturalHeight}`);
}

export async function syncLetterPageBackgrounds(): Promise<void> {
  for (const [index, page] of letterPages().entries()) await applyLetterPageBackground(page, index);
}

/** The page's text is only the empty paragraph that a new page has. */
export function isSoleAutoPlaceholder(body: Element): boolean {
  const { childNodes, firstElementChild: only } = body;
  return (
    childNodes.length === 1 &&
    only?.tagName === 'P' &&
    !only.textContent!.trim() &&
    // Nor the place of a picture that moves with the text.
    !only.querySelector('img, .letter-anchor') &&
    !(only as HTMLElement).dataset.letterContinued &&
    only.querySelectorAll('br').length <= 1
  );
}

/** Takes away the empty pages at the end, but none that belongs to the letterhead, and not the one that somebody writes on. */
export function pruneEmptyTrailingLetterPages(writtenOn?: Element | null): void {
  const pages = letterPages();
  const least = Math.max(1, state.letterReservedPages);
  while (pages.length > least) {
    const page = pages.pop()!;
    if (page === writtenOn || holdsAnything(page)) return;
    page.remove();
  }
}

function holdsAnything(page: HTMLElement): boolean {
  const body = bodyOf(page);
  if (body.textContent!.trim() || page.querySelector('.letter-placed-asset') || body.querySelector('img')) return true;
  return !!body.querySelector('br') && !isSoleAutoPlaceholder(body);
}
