import { expect, test, vi } from 'vitest';
import { connectWallet } from './connect-wallet.ts';

const close = (): void => document.querySelector<HTMLElement>('[aria-label="Close MetaMask connection"]')!.click();

test('a wallet’s connection ends with its window, also when that was closed while it came', async () => {
  const dispose = vi.fn();
  await connectWallet(async () => ({ mount: () => dispose }));
  expect(dispose).not.toHaveBeenCalled();
  close();
  expect(dispose).toHaveBeenCalledOnce();

  let mounted!: (end: () => void) => void;
  const connecting = connectWallet(async () => ({ mount: () => new Promise((resolve) => (mounted = resolve)) }));
  await vi.waitFor(() => expect(mounted).toBeDefined());
  close();
  mounted(dispose);
  await connecting;
  expect(dispose).toHaveBeenCalledTimes(2);

  await connectWallet(() => Promise.reject(new TypeError('The line was lost')));
  expect(document.querySelector('dialog')!.textContent).toContain('MetaMask connection could not be loaded. Please try again.');
  close();
});
