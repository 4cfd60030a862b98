import { h } from '#ui/h.ts';
import { book } from './act.ts';
import { bank } from './page.ts';
import { amountField, dayInput, field, form, select, withoutPreset } from './parts.ts';
import { type BookedOn, countersOf, sidesOf } from './rules/manual-booking.ts';

const FIRST_COUNTER = 'gl:opening';

/** Books on an account or a holding by hand. Each keeps what was typed for it alone. */
export function bookingForm(on: BookedOn, name: string, ways: [key: string, label: string][]): HTMLElement {
  const { ledgerAccounts = [], accounts } = bank.data!;
  const of = `booking ${on.ref}`;
  const counters = countersOf(on, ledgerAccounts, accounts);
  const words = (key: string, longest: number, required: boolean): HTMLInputElement =>
    h('input', { name: key, maxlength: longest, required, autocomplete: 'off' });
  return form(
    of,
    ({ way = '', counter = '', ...fields }) => {
      const { typed, date } = withoutPreset(of, fields);
      return book({
        path: '/bookings',
        body: { ...sidesOf(way, on, counter), ...typed },
        date,
        done: `Booked on ${name}.`,
        form: of,
      });
    },
    field('Booking', select('way', ways, 'in')),
    amountField(`Amount ${on.currency}`),
    field('Value date', dayInput('date')),
    field('Counter account', select('counter', counters, FIRST_COUNTER)),
    field('Booking text', words('text', 140, true)),
    field('Reference', words('reference', 60, false)),
    h('button', { class: 'button primary', name: 'book' }, 'Book'),
  );
}
