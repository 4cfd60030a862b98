import { h } from '#ui/h.ts';
import { act, send } from './request.ts';
import type { StatementRow } from './rules/records.ts';

const ARMED_MS = 4000;

/** Takes a booking back by its mirror, with a second press within a few seconds. */
export function reverseButton({ id, booking, reversed, reversal }: StatementRow): HTMLButtonElement | undefined {
  if (reversed || reversal) return undefined;
  let armed: ReturnType<typeof setTimeout> | undefined;
  const button = h('button', { class: 'text-button', type: 'button', dataset: { reverse: id } }, 'Reverse');
  const disarm = (): void => {
    clearTimeout(armed);
    armed = undefined;
    button.textContent = 'Reverse';
  };
  button.addEventListener('click', () => {
    if (armed) {
      disarm();
      void act({ work: () => send(`/bookings/${encodeURIComponent(id)}/reverse`, {}), done: `Booking ${booking} reversed.` });
    } else {
      armed = setTimeout(disarm, ARMED_MS);
      button.textContent = 'Confirm reverse';
    }
  });
  return button;
}
