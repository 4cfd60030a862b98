// The chat column follows the hand while a call runs in a window beside it.
import { callers } from './calls.ts';
import { longestFrame, plainBox } from './drag.ts';
import type { Comparison } from './timing.ts';

export async function carriedColumn(address: string, password: string): Promise<Comparison> {
  const { browser, visit } = await callers(address, password);
  const anna = await visit('member@zunt.example', '/demo/parts');
  const yardstick = await plainBox(anna);
  await anna.goto('/office');
  const jonas = await visit('second@zunt.example', '/?app=1&view=mail');
  const column = anna.frameLocator('#columnFrame');
  await column.locator('[data-chat-key="direct:second"]').click();
  await column.getByRole('button', { name: 'Calls' }).click();
  await column.getByRole('menuitem', { name: 'Video call' }).click();
  await jonas.locator('#incomingCallAccept').click();
  await anna.frameLocator('.room-window iframe[src*="/c/"]').locator('#videos > :not(.self, .waiting)').waitFor();
  await column.locator('#chatBack').click();
  const ours = await longestFrame(anna, '#columnFrame');
  await browser.close();
  return { name: 'longest frame of the carried column in a call', ours, yardstick, against: 'of a plain box' };
}
