// Whether bio scans whose face check passed go live by themselves.

import type { BioMode } from '#identity-check/rules/review.ts';
import { h } from '#ui/h.ts';
import { render } from '../page.ts';
import { say } from '../request.ts';
import { askDesk, kyc } from './review.ts';

let isAsked = false;

async function ask(body?: { bio: BioMode }): Promise<void> {
  kyc.bioMode = (await askDesk<{ bio: BioMode }>('/admin/api/kyc-settings', body)).bio;
}

async function change(bio: BioMode): Promise<void> {
  if (bio === kyc.bioMode) return;
  try {
    await ask({ bio });
    render();
    say(
      kyc.bioMode === 'automatic'
        ? 'Bio scans with a passed face check now go live by themselves.'
        : 'Every bio scan now waits for your approval.',
    );
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

export function bioModeSwitch(): HTMLElement {
  if (!isAsked) {
    isAsked = true;
    ask().then(render, () => {
      isAsked = false;
    });
  }
  const way = (mode: BioMode, label: string): HTMLButtonElement =>
    h(
      'button',
      { type: 'button', disabled: !kyc.bioMode, 'aria-pressed': String(kyc.bioMode === mode), onclick: () => void change(mode) },
      label,
    );
  return h(
    'div',
    { class: 'bk-bio-mode', role: 'group', 'aria-label': 'Bio scans' },
    h('span', { class: 'quiet' }, 'Bio scans'),
    h('div', { class: 'segments' }, way('approve', 'Approve each'), way('automatic', 'Automatic')),
  );
}
