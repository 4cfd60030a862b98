// Somebody else has signed in beside this page, and what it sent was refused. What is typed in it stays until its person decides.
import { h } from '#ui/h.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';

const MARK = 'data-another-owner';
const PAUSE_MS = 1500;

/** Asked once: whoever keeps the page reads the refusal where it was pressed. */
export async function offerNewStart(): Promise<void> {
  const root = document.documentElement;
  if (root.hasAttribute(MARK)) return;
  root.setAttribute(MARK, '');
  // Somebody may be writing: their next line break is no answer.
  await untilHandsRest(PAUSE_MS);
  const dialog = h(
    'dialog',
    { class: 'window', tabindex: -1, 'aria-label': 'Somebody else is signed in', onclose: () => dialog.remove() },
    h('div', { class: 'bar' }, h('h2', {}, 'Somebody else is signed in')),
    h(
      'div',
      { class: 'dialog-body' },
      h('p', {}, 'This page was opened for another person, so nothing was sent or changed.'),
      h('p', {}, 'To go on as that person, keep the page as it is and sign in again in another window.'),
      h(
        'div',
        { class: 'actions' },
        h('button', { class: 'button', type: 'button', onclick: () => dialog.close() }, 'Keep this page'),
        h('button', { class: 'button primary', type: 'button', onclick: () => location.reload() }, 'Start anew'),
      ),
    ),
  );
  document.body.append(dialog);
  dialog.showModal();
  dialog.focus();
}
