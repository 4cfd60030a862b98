import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { keepFocus } from '#windows/keyboard/keep-focus.ts';
import { bank, drawWith, readPage, render } from '../page.ts';
import { towerSection } from './tower.ts';

test('a switch shows what was saved, also where the first answer was lost', async () => {
  const root = h('main', { 'data-mode': 'back' }, h('p', { 'data-status': '' }), h('div', { 'data-view': '' }));
  document.body.append(root);
  const services = { stripe: true, wire: true, ip: false, crypto: false };
  let isLost = true;
  vi.stubGlobal('fetch', async (path: string, { body }: { body?: string } = {}) => {
    if (path.includes('/crypto/')) return Response.json({}, { status: 404 });
    if (!body) return Response.json({ tower: 'Tower 02', open: true, canManageCheckout: true, services, payments: [], requests: [] });
    expect(path).toContain('/services');
    const { service, open } = JSON.parse(body) as { service: keyof typeof services; open: boolean };
    services[service] = open;
    if (!isLost) return Response.json({ services });
    isLost = false;
    throw new TypeError('Failed to fetch');
  });
  readPage(root);
  bank.tile = 'pos';
  drawWith(() => void fill(bank.view, towerSection()));
  render();
  const transfers = () => document.querySelector<HTMLInputElement>('[aria-label^="Bank transfer"]')!;
  await vi.waitFor(() => expect(transfers()?.checked).toBe(true));
  keepFocus();
  transfers().focus();
  await userEvent.keyboard(' ');
  await vi.waitFor(() => expect([transfers().checked, transfers().disabled]).toEqual([false, false]), { timeout: 5000 });
  expect(bank.status.textContent).toBe('');
  await vi.waitFor(() => expect(document.activeElement).toBe(transfers()));
  vi.unstubAllGlobals();
});
