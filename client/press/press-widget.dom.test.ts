import { beforeAll, beforeEach, expect, test } from 'vitest';
import '#windows/desk/desk.css';
import './press-widget.css';
import type { PressArticle } from './rules/articles.ts';
import { pressMiniCardHtml, pressReaderOverlayHtml, pressReaderSourcesHtml } from './rules/markup.ts';

const article = (slug: string): PressArticle => ({
  slug,
  category: 'city',
  headline: `About ${slug}`,
  dek: '',
  publishedAt: '2026-12-01T12:00:00.000Z',
  image: '',
  imageCaption: '',
  bodyHtml: '<p style="height: 200vh"><a href="#more">More</a></p>',
});

const told: string[] = [];
const find = (selector: string): HTMLElement => document.querySelector<HTMLElement>(selector)!;
const isOpen = (): boolean => !find('#pwOverlay').hidden;
const press = (key: string, at: Element = document.body): boolean =>
  at.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

beforeAll(async () => {
  document.body.innerHTML = `${pressMiniCardHtml(article('lake'))}
    <time class="ex-news-time" data-published="2026-12-01">about 1 day ago</time><time id="odd" data-published="soon">soon</time>
    <div id="card" data-press-open="lake"><a id="inner" href="#elsewhere">A further link</a></div>
    <a id="unknown" href="#unknown-page" data-press-open="unknown">Not here</a>
    ${pressReaderOverlayHtml()}${pressReaderSourcesHtml([article('lake'), article('tower')], [])}`;
  await import('./press-widget.ts');
  document.addEventListener('press-widget-open', (event) => void told.push((event as CustomEvent<{ slug: string }>).detail.slug));
  document.addEventListener('press-widget-close', () => void told.push('closed'));
});
beforeEach(() => {
  window.PressWidget!.close();
  told.length = 0;
});

test('dates are written out, but not over the relative ages of news', () => {
  expect(find('.pw-mini-time').textContent).toContain('2026');
  expect(find('.ex-news-time').textContent).toBe('about 1 day ago');
  expect(find('#odd').textContent).toBe('');
});

test('a card opens its article at reading width, and closing gives the focus back', () => {
  find('.pw-mini').focus();
  find('.pw-mini').click();
  expect(find('#pwContent h1').textContent).toBe('About lake');
  // By the space bar people read on.
  expect(document.activeElement).toBe(find('.pw-shell'));
  find('#pwOverlay').scrollTop = innerHeight;
  expect(find('#pwClose').getBoundingClientRect().top).toBeGreaterThan(0);
  find('#pwExpand').click();
  expect(find('#pwExpand').ariaLabel).toBe('Collapse article');
  expect(window.PressWidget!.open('tower')).toBe(true);
  expect(find('#pwExpand').ariaPressed).toBe('false');
  press('Escape');
  expect(isOpen()).toBe(false);
  expect(find('#pwContent').childNodes).toHaveLength(0);
  expect(document.activeElement).toBe(find('.pw-mini'));
  expect(told).toEqual(['lake', 'tower', 'closed']);
});

test('words chosen up to the article’s edge leave it open, and its Escape is no other’s', () => {
  const overlay = find('#pwOverlay');
  window.PressWidget!.open('lake');
  find('#pwContent').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  overlay.click();
  expect(isOpen()).toBe(true);
  overlay.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  overlay.click();
  expect(isOpen()).toBe(false);
  window.PressWidget!.open('lake');
  expect([press('Escape'), press('Escape')]).toEqual([false, true]);
});

test('a window that is asked for over an article lies in front of it, and Escape leaves the article open', () => {
  window.PressWidget!.open('lake');
  const desk = document.createElement('div');
  desk.className = 'room-windows is-used-last';
  document.body.append(desk);
  const level = (part: Element): number => Number(getComputedStyle(part).zIndex);
  expect(level(desk)).toBeGreaterThan(level(find('#pwOverlay')));
  press('Escape');
  desk.remove();
  expect(isOpen()).toBe(true);
});

test('an article without a copy here opens nothing, and its link leads on', () => {
  expect(window.PressWidget!.open('unknown')).toBe(false);
  find('#unknown').click();
  expect(location.hash).toBe('#unknown-page');
  find('#inner').click();
  expect(location.hash).toBe('#elsewhere');
  press('Escape');
  expect(isOpen()).toBe(false);
  expect(told).toEqual([]);
});

test('Enter and Space open, the ground behind closes, and Tab stays inside', () => {
  expect(press(' ', find('#card'))).toBe(false);
  expect(isOpen()).toBe(true);
  find('.pw-goto a').focus();
  press('Tab');
  expect(document.activeElement).toBe(find('#pwExpand'));
  find('.pw-shell').click();
  expect(isOpen()).toBe(true);
  find('#pwOverlay').click();
  expect(isOpen()).toBe(false);
});
