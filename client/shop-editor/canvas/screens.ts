// The computer's page, or the page as a tablet or a phone shows it.

import { $ } from '../dom.ts';
import type { ShownScreen } from '../rules/record.ts';
import { state } from '../working-record.ts';
import { forgetProposal } from './arrangement.ts';
import { clearGuides, draw } from './canvas.ts';

const buttons = (): NodeListOf<HTMLButtonElement> => $('#pe').querySelectorAll('[data-pe-screen]');

export function showScreen(screen: ShownScreen): void {
  forgetProposal(screen);
  state.screen = screen;
  clearGuides();
  for (const button of buttons()) {
    const isShown = button.dataset.peScreen === screen;
    button.classList.toggle('is-on', isShown);
    button.setAttribute('aria-pressed', String(isShown));
  }
  const preview = $('#pePreview');
  preview.hidden = !screen;
  preview.dataset.peDevice = screen || 'phone';
  draw();
}

export function bindScreens(): void {
  for (const button of buttons()) button.addEventListener('click', () => showScreen(button.dataset.peScreen as ShownScreen));
}
