import { expect, onTestFinished, test } from 'vitest';
import { h } from '#ui/h.ts';
import { keepNewestInSight } from './newest-line.ts';

/** What follows comes before the next frame tells of scrolling. */
const afterFrame = (): Promise<unknown> => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

function chat() {
  const log = h('div', { style: 'height:600px;overflow:auto' });
  document.body.append(log);
  onTestFinished(() => log.remove());
  const addLine = keepNewestInSight(log);
  const say = (text: string, isOwn = false): void => addLine(h('p', {}, text), isOwn);
  for (let line = 0; line < 50; line += 1) say('Yes');
  return { log, say, below: () => log.scrollHeight - log.scrollTop - log.clientHeight };
}

test('a chat stays at its newest line while a keyboard comes up step by step', async () => {
  const { log, below } = chat();
  for (let height = 600; height >= 300; height -= 60) {
    log.style.height = `${height}px`;
    await afterFrame();
  }
  await expect.poll(below).toBeLessThan(2);
});

test('whoever reads further up in a chat stays there until they write, and then sees each answer', async () => {
  const { log, say, below } = chat();
  await afterFrame();
  log.scrollTop = 100;
  await afterFrame();
  await afterFrame();
  say('Are you there?');
  expect(log.scrollTop).toBe(100);
  say('Here I am', true);
  expect(below()).toBeLessThan(2);
  await afterFrame();
  // Lines that wait for a slow connection say so, and are higher.
  log.lastElementChild!.append(h('div', { style: 'height:60px' }));
  say('Good');
  expect(below()).toBeLessThan(2);
});

test('a chat that was closed while somebody read further up opens at its newest line', async () => {
  const { log, say, below } = chat();
  await afterFrame();
  log.scrollTop = 100;
  await afterFrame();
  await afterFrame();
  log.hidden = true;
  await afterFrame();
  say('Are you there?');
  log.hidden = false;
  await expect.poll(below).toBeLessThan(2);
});

test('whoever has only just scrolled up when a line comes stays there', async () => {
  const { log, say } = chat();
  await afterFrame();
  log.scrollTop = 100;
  say('Are you there?');
  expect(log.scrollTop).toBe(100);
});

test('a chat follows the answer to lines that waited for a slow connection and arrived one by one', async () => {
  const { log, say, below } = chat();
  log.style.height = '100px';
  await afterFrame();
  for (let line = 0; line < 5; line += 1) say('Are you there?', true);
  await afterFrame();
  const notes = [...log.children].slice(-5).map((line) => line.appendChild(h('div', { style: 'height:17px' })));
  for (const note of notes) {
    await afterFrame();
    await afterFrame();
    note.remove();
  }
  await afterFrame();
  say('Yes');
  expect(below()).toBeLessThan(2);
});

test('whoever has read further up and is back at the end of a chat still sees it when a keyboard comes up', async () => {
  const { log, say, below } = chat();
  await afterFrame();
  log.scrollTop = 100;
  say('Are you there?');
  await afterFrame();
  log.scrollTop = log.scrollHeight;
  await afterFrame();
  await afterFrame();
  log.style.height = '300px';
  await expect.poll(below).toBeLessThan(2);
});
