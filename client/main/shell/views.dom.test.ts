import { beforeEach, expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import '#files/install.ts';
import '#messenger/install.ts';
import '../install.ts';
import { showHeaderRole } from './header-role.ts';
import { openControlView, showView } from './views.ts';

const launch = vi.fn<NonNullable<Window['zuntDesktopWindow']>>();

beforeEach(() => {
  document.body.innerHTML = mainPage();
  state.view = 'home';
  launch.mockReset().mockReturnValue(null);
  window.zuntDesktopWindow = launch;
  delete services.files;
});

const shown = (): string[] =>
  [...document.querySelectorAll<HTMLElement>('.view-panel.active:not([hidden])')].map(({ id, dataset }) => dataset.panel ?? id);
const current = (): string[] =>
  [...document.querySelectorAll<HTMLElement>('.rail-item.active[aria-current="page"]')].map(({ dataset }) => dataset.view!);
const rail = (view: string): HTMLElement => document.querySelector(`.rail-item[data-view="${view}"]`)!;

test.each([
  ['home', ['home', 'mail'], ['home']],
  ['mail', ['mail'], ['mail']],
  ['sectors', ['sectors'], ['sectors']],
  ['marketplace', ['placeholderView'], []],
])('the view %s shows %j and marks %j on the rail', (name, panels, marked) => {
  showView('signature');
  showView(name);
  expect(shown()).toEqual(panels);
  expect(current()).toEqual(marked);
  expect(state.view).toBe(name);
  expect(document.querySelector('#appShell')!.classList.contains('landing-active')).toBe(name === 'home');
  expect(document.querySelector<HTMLElement>('#appHeaderMenu')!.hidden).toBe(name !== 'home');
});

test('a place that is still to come says so', () => {
  const title = () => document.querySelector('#placeholderTitle')!.textContent;
  showView('marketplace');
  expect(title()).toBe('Marketplace — coming soon');
  showView('elsewhere');
  expect(title()).toBe('Workspace');
});

test('the bank opens its window once the header knows whose it is, and leaves the page as it is', async () => {
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('No line'));
  launch.mockReturnValue(true);
  showView('finance');
  expect([state.view, ...shown(), launch.mock.calls.length]).toEqual(['home', 'home', 'mail', 0]);
  await showHeaderRole();
  await expect.poll(() => launch.mock.calls.map(([, options]) => options?.name)).toEqual(['bank']);
});

test('settings in a window of their own leave the page as it is', () => {
  launch.mockReturnValue(true);
  document.querySelector('#appShell')!.classList.add('nav-open');
  showView('settings');
  expect([state.view, ...shown()]).toEqual(['home', 'home', 'mail']);
  expect(document.querySelector('#appShell')!.classList.contains('nav-open')).toBe(true);
});

test('settings that no window took show in the page', () => {
  showView('settings');
  expect(shown()).toEqual(['settings']);
});

test('documents load each time they are shown; from the rail only where no window took them', () => {
  const loadDocuments = vi.fn(async () => {});
  services.files = { loadDocuments, previewDocument: async () => {}, documentFiled() {}, keepHome: async () => {} };
  openControlView(rail('documents'));
  openControlView(rail('documents'));
  expect(loadDocuments).toHaveBeenCalledTimes(2);
  launch.mockReturnValue(true);
  showView('home');
  openControlView(rail('documents'));
  expect(shown()).toEqual(['home', 'mail']);
});

test('the rail never shows messages in the page', () => {
  openControlView(rail('messages'));
  expect(state.view).toBe('home');
  expect(launch).toHaveBeenCalledOnce();
});
