import { expect, test, vi } from 'vitest';
import type { MessengerServices } from './services.ts';
import { giveToView, messagesWindow } from './the-view.ts';

const install = vi.hoisted(() => vi.fn(() => ({})));
vi.mock(import('./view.ts'), () => ({ installMessagesWindow: install }) as never);

test('the view is installed once, and with all it needs, also when there is something to draw before that is there', async () => {
  const drawing = messagesWindow();
  await new Promise((resolve) => setTimeout(resolve, 50));
  const services = {} as MessengerServices;
  giveToView(services);
  expect(await drawing).toBe(await messagesWindow());
  expect(install.mock.calls).toEqual([[services]]);
});
