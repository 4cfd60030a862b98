import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { openFloatingWindow } from '../floating/window-stack.ts';
import { watchHands } from './writing-on.ts';

test('a window that comes late leaves the keyboard to whoever has gone on to write, and to nobody else', async () => {
  watchHands();
  const [button, note, dialog] = [h('button', {}, 'New letter'), h('textarea'), h('dialog', { class: 'floating-window' }, h('input'))];
  document.body.replaceChildren(button, note, dialog);
  const openAfter = async (...steps: (() => Promise<void>)[]): Promise<boolean> => {
    for (const step of steps) await step();
    // Until the turn is over it would still be what they wait for.
    await new Promise((resolve) => setTimeout(resolve));
    openFloatingWindow(dialog);
    const takes = document.activeElement !== note;
    dialog.close();
    return takes;
  };
  const press = () => userEvent.click(button);
  const keys = (names: string) => () => userEvent.keyboard(names);
  const write = () => userEvent.type(note, 'Dear Marta,');
  expect(await openAfter(press)).toBe(true);
  expect(await openAfter(press, () => userEvent.click(note))).toBe(false);
  expect(await openAfter(press, write)).toBe(false);
  expect(await openAfter(press, write, keys('{Enter}{Control>}{ArrowLeft}c{/Control}'))).toBe(false);
  expect(await openAfter(write, press)).toBe(true);
  expect(await openAfter(write, keys('{Control>}k{/Control}'))).toBe(true);
});
