import { beforeEach, expect, test, vi } from 'vitest';
import { wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { h } from '#ui/h.ts';
import type { Desk } from '#windows/bridges.ts';

document.body.innerHTML = mainPage();
state.identity = { id: 'anna' } as typeof state.identity;
localStorage.setItem('zunt-whatsapp-number:anna:', '393331234567');
const { toggleConnectTools } = await import('./connect-tools.ts');
wireAll((failure) => {
  throw failure;
});

const popup = vi.spyOn(window, 'open').mockReturnValue(null);
const said = (): string | null | undefined => $('#toastRegion').lastElementChild?.textContent;

beforeEach(() => void popup.mockClear());

test('the panel shows the number that was activated on this device, and takes another', () => {
  expect([$('#whatsappNumberPrefix').value, $('#whatsappNumber').value, $('#whatsappActivate').textContent]).toEqual([
    'IT',
    '3331234567',
    'Activated on this device',
  ]);
  const stored = ['123', '0043 660 123456', '+43 (660) 12 34 56', '0660 123456'].map((typed) => {
    $('#whatsappNumberPrefix').value = 'AT';
    $('#whatsappNumber').value = typed;
    $('#whatsappActivate').click();
    return localStorage.getItem('zunt-whatsapp-number:anna:');
  });
  expect(stored).toEqual(['393331234567', '43660123456', '43660123456', '43660123456']);
});

test('a text goes to the number of the chat that is open in a window of its own, and nowhere while one of them is missing', () => {
  const frame = h('iframe', {});
  const layer = h('div', {}, h('section', { 'data-embed': 'messages' }, frame));
  document.body.append(layer);
  window.zuntWindows = { layer } as unknown as Desk;
  const chat = { phone: '+43 660 999999', text: '' };
  frame.contentWindow!.zuntChat = () => chat;
  const send = (): void => $('#whatsappSend').click();
  send();
  expect([popup.mock.calls.length, said()]).toEqual([0, 'Write the message in a chat first']);
  chat.text = 'Hello';
  send();
  expect(popup.mock.calls[0]!.slice(0, 2)).toEqual(['https://wa.me/43660999999?text=Hello', 'zunt-whatsapp-popup']);
  chat.phone = '';
  send();
  expect([popup.mock.calls.length, said()]).toEqual([1, 'This conversation has no WhatsApp number']);
});

test('the panel opens, types its number and closes', () => {
  toggleConnectTools();
  expect([$('#connectToolsPanel').hidden, $('#connectToolsToggle').ariaExpanded]).toEqual([false, 'true']);
  for (const key of ['1', '#']) document.querySelector<HTMLElement>(`[data-phone-key="${key}"]`)!.click();
  expect($('#phoneDisplay').textContent).toBe('1#');
  $('#connectToolsClose').click();
  expect([$('#connectToolsPanel').hidden, $('#connectToolsToggle').ariaExpanded]).toEqual([true, 'false']);
});
