// Whether bio scans whose face check passed go live by themselves.

import type { BioMode } from '#identity-check/rules/review.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { ask } from '../ask.ts';
import { render } from '../page.ts';
import { say } from '../status-line.ts';
import { kyc } from './review.ts';

const SETTINGS = '/admin/api/kyc-settings';
const OTHERWISE = 'The bank is not available';

let isAsked = false;
/** What was pressed last, while it is on its way. */
let wanted: BioMode | undefined;

async function read(): Promise<void> {
  kyc.bioMode = (await ask<{ bio: BioMode }>(SETTINGS, { otherwise: OTHERWISE })).bio;
}

/** One after another, so that the last press counts. It may arrive twice, for it says how it is to be. */
async function change(bio: BioMode): Promise<void> {
  const isRunning = !!wanted;
  if (!isRunning && bio === kyc.bioMode) return;
  wanted = bio;
  if (isRunning) return;
  say('Saving…');
  try {
    while (wanted !== kyc.bioMode) {
      const body = { bio: wanted };
      kyc.bioMode = (await sendUntilHeard(() => ask<{ bio: BioMode }>(SETTINGS, { body, otherwise: OTHERWISE }))).bio;
    }
    say(
      kyc.bioMode === 'automatic'
        ? 'Bio scans with a passed face check now go live by themselves.'
        : 'Every bio scan now waits for your approval.',
    );
  } catch (failure) {
    say((failure as Error).message, true);
    // Nobody knows which it is now: it is read again.
    kyc.bioMode = undefined;
    isAsked = false;
  }
  wanted = undefined;
  render();
}

export function bioModeSwitch(): HTMLElement {
  if (!isAsked) {
    isAsked = true;
    read().then(render, () => {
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
