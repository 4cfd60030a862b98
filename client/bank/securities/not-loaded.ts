import { h } from '#ui/h.ts';
import { loadPortfolio, whyNot } from './exchange.ts';

export const notLoaded = (): HTMLElement =>
  h(
    'div',
    { class: 'state' },
    h('p', { role: 'alert' }, whyNot),
    h('button', { class: 'button', type: 'button', onclick: () => void loadPortfolio() }, 'Try again'),
  );
