// The window in which staff connect a wallet. What it shows comes from a module that the site serves.
import { h } from '#ui/h.ts';
import { cxWindow } from './wallet.ts';

const CONNECTOR = '/admin/assets/dezezir-metamask';
type Connector = { mount(container: HTMLElement): (() => void) | Promise<() => void> };

export async function connectWallet(load = (): Promise<Connector> => import(/* @vite-ignore */ CONNECTOR)): Promise<void> {
  const content = h('div', { role: 'status' }, 'Loading MetaMask connection…');
  let isOpen = true;
  let dispose: (() => void) | undefined;
  cxWindow('MetaMask connection', content, {
    onClose() {
      isOpen = false;
      dispose?.();
    },
  });
  try {
    const { mount } = await load();
    if (!isOpen) return;
    content.replaceChildren();
    dispose = await mount(content);
    // Closed in the meantime: nobody else will end it.
    if (!isOpen) dispose();
  } catch {
    if (isOpen) content.textContent = 'MetaMask connection could not be loaded. Please try again.';
  }
}
