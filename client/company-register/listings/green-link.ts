// The green certificate that speaks for a security. It is issued after the registration, and linked by its number.
import type { ListingRecord } from '#exchange/rules/listing-records.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { render } from '../page.ts';
import { act, note, say } from '../parts.ts';

interface Linking {
  /** Where the box says what happens. */
  line: HTMLElement;
  about(): string;
  send(path: string, body: object): Promise<unknown>;
}

/** Numbers that are still being typed, by record: the box is drawn anew with every save beside them. */
const typedNumbers = new Map<string, string>();
/** What no certificate has: whoever comes back to the record would take it for linked. */
const refusedNumbers = new Map<string, string>();
let leaveRefused = (): void => {};
/** For when another record is opened. */
export const leaveGreenLink = (): void => leaveRefused();

export function greenLink(record: ListingRecord | undefined, { line, about, send }: Linking): HTMLElement {
  if (!record)
    return h(
      'section',
      { class: 'xr-step' },
      note('The green certificate is issued after registration and is not required to save or submit this registration.'),
    );
  const input = h('input', {
    class: 'input',
    maxlength: 24,
    placeholder: 'QCH-year-number-letters',
    'aria-label': 'Issued green certificate number',
    value: typedNumbers.get(record.id) ?? record.data.greenNumber ?? '',
    oninput: ({ target }) => void typedNumbers.set(record.id, (target as HTMLInputElement).value),
  });
  leaveRefused = () => {
    if (refusedNumbers.get(record.id) !== input.value) return;
    input.value = record.data.greenNumber ?? '';
    // Its draft follows.
    input.dispatchEvent(new Event('input', { bubbles: true }));
    typedNumbers.delete(record.id);
  };
  const link = async (): Promise<void> => {
    const number = input.value;
    try {
      await send('green-certificate', { number: number.trim() });
    } catch (failure) {
      if (!mayRetry(failure)) refusedNumbers.set(record.id, number);
      throw failure;
    }
    if (typedNumbers.get(record.id) === number) typedNumbers.delete(record.id);
    say(line, `${about()}The certificate is linked.`);
    render();
  };
  return h(
    'section',
    { class: 'xr-step' },
    h('h3', {}, 'Green certificate · after registration'),
    note('Registration does not require a green certificate. Link the issuer’s certificate here after it has been issued.'),
    h('div', { class: 'xr-actions' }, input, act('Link issued certificate', '', line, link, about)),
  );
}
