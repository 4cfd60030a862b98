// The computer's page, or the page as a tablet or a phone shows it.

import { $ } from '../dom.ts';
import type { ShownScreen } from '../rules/record.ts';
import { state } from '../working-record.ts';
import { forgetProposal } from './arrangement.ts';
import { clearGuides, draw } from './canvas.ts';

const buttons = (): NodeListOf<HTMLButtonElement> => $('#pe').querySelectorAll('[data-pe-screen]');

/** As wide as the page itself is a phone's. */
const PHONE = '(max-width: 540px)';

function showScreen(screen: ShownScreen): void {
  forgetProposal(screen);
  clearGuides();
  choose(screen);
  draw();
}

function choose(screen: ShownScreen): void {
  state.screen = screen;
  for (const button of buttons()) {
    const isShown = button.dataset.peScreen === screen;
    button.classList.toggle('is-on', isShown);
    button.setAttribute('aria-pressed', String(isShown));
  }
  const preview = $('#pePreview');
  preview.hidden = !screen;
  preview.dataset.peDevice = screen || 'phone';
}

export function bindScreens(): void {
  for (const button of buttons()) button.addEventListener('click', () => showScreen(button.dataset.peScreen as ShownScreen));
  // Who works on a phone sees what a phone shows.
  if (matchMedia(PHONE).matches) choose('phone');
}
