import { expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import windows from '../windows.html?raw';
import { openAdmin } from './administration.ts';

test('without a window of its own the administration shows in the page, keeps its page and folds when its page asks', async () => {
  document.body.innerHTML = windows;
  const dialog = $('#adminEmbedDialog');
  const frame = $('#adminEmbedFrame');
  const address = () => frame.contentWindow!.location.pathname + frame.contentWindow!.location.search;
  openAdmin('vendors');
  await vi.waitFor(() => expect(address()).toBe('/admin?embed=1&page=vendors'));

  window.postMessage({ source: 'zunt-admin-embed', minimized: true }, location.origin);
  await vi.waitFor(() => expect(dialog.className).toContain('admin-embed-collapsed'));
  openAdmin();
  expect(dialog.open).toBe(true);
  expect(dialog.className).not.toContain('admin-embed-collapsed');
  expect(address()).toBe('/admin?embed=1&page=vendors');
});
