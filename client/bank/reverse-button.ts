import { h } from '#ui/h.ts';
import { book } from './act.ts';
import type { StatementRow } from './rules/records.ts';
import { say } from './status-line.ts';

const ARMED_MS = 4000;

/** Takes a booking back by its mirror, with a second press within a few seconds. */
export function reverseButton({ id, booking, reversed, reversal, together }: StatementRow): HTMLButtonElement | undefined {
  if (reversed || reversal) return undefined;
  const all = together && new Intl.ListFormat('en').format(together.map(String));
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
      void book({
        path: `/bookings/${encodeURIComponent(id)}/reverse`,
        body: {},
        done: all ? `Bookings ${all} reversed.` : `Booking ${booking} reversed.`,
        form: '',
      });
    } else {
      armed = setTimeout(disarm, ARMED_MS);
      button.textContent = 'Confirm reverse';
      if (all) say(`Bookings ${all} are one exchange and are taken back together.`);
    }
  });
  return button;
}
