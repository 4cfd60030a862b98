import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { bindFloatingWindowStack } from '#windows/floating/window-stack.ts';
import { bringForward, letQuestionsWait } from './call-focus.ts';

test.each([
  ['a question', h('dialog', {}), 'showModal'],
  ['a business card that fills the screen', h('dialog', { popover: 'manual', style: 'width: 100vw; height: 100vh' }), 'showPopover'],
] as const)('a call that rings over %s can be answered, and leads back to it', (_, over, show) => {
  const [accept, save] = [h('button', {}, 'Accept'), h('button', {}, 'Save')];
  const panel = h('section', { style: 'position: fixed; top: 0; left: 0' }, accept);
  over.append(save);
  document.body.append(panel, over);
  over[show]();
  save.focus();
  const isInFront = (): boolean => {
    const { left, top } = accept.getBoundingClientRect();
    return document.elementFromPoint(left + 5, top + 5) === accept;
  };
  expect(isInFront()).toBe(false);
  const putBack = bringForward(panel);
  expect(isInFront()).toBe(true);
  putBack();
  expect([panel.parentElement, document.activeElement]).toEqual([document.body, save]);
  over.remove();
  expect(isInFront()).toBe(true);
  panel.remove();
});

test('a call that is accepted while a question is asked can be used, and the question still answered', async () => {
  const [hangUp, save] = [h('button', {}, 'Hang up'), h('button', {}, 'Save')];
  const closed = vi.fn();
  const question = h('dialog', { onclose: closed }, save);
  document.body.append(hangUp, question);
  question.showModal();
  letQuestionsWait();
  for (const button of [hangUp, save]) {
    button.focus();
    expect(document.activeElement).toBe(button);
  }
  expect([question.matches(':modal'), closed.mock.calls.length]).toEqual([false, 0]);
  bindFloatingWindowStack();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => closed.mock.calls.length).toBe(1);
  question.remove();
  hangUp.remove();
});
