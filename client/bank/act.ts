// What people do at the bank: a booking, which happens once however often it is pressed, and any other write.
import { ApiError, textOf } from '#page/asking/ask-server.ts';
import { formatDate } from '#page/drawing/format.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { bookingIds, hearFirst } from '#page/sending/booking-ids.ts';
import { inUse } from '#windows/keyboard/keyboard.ts';
import { stillThere, untouched } from '#windows/keyboard/still-there.ts';
import { ask, writeOnce } from './ask.ts';
import { carriedOut, nameOfBooking, newsOf, sentFrom, unansweredQuery, wordsOf } from './lost-answers.ts';
import { bank, render } from './page.ts';
import { formNamed } from './parts.ts';
import { askWhole, isBehind, load, reads, send, show } from './request.ts';
import { withPlainAmount } from './rules/money.ts';
import type { BankAnswer } from './rules/records.ts';
import { unsayBeside } from './status-line.ts';
import { pressed, writing } from './writing.ts';

/**
 * `writeOnce` for what the bank books. Where no answer comes, the bank's next one tells whether it was carried out. At a back office's till
 * people move money of their own: their bank stands at another `api` than the page's.
 */
export async function bookOnce<Answer>(
  address: string,
  body: object,
  send: (body: object & { requestId: string }) => Promise<Answer>,
  api = bank.api,
): Promise<Answer> {
  if (bank.demo) return writeOnce(address, body, send);
  const from = pressed;
  const askBank = async (): Promise<Record<string, true>> => {
    if (api !== bank.api)
      return carriedOut(await ask(`${api}?${unansweredQuery(api)}`, { goesAgain: true, otherwise: 'The bank is not available' }));
    show(await askWhole('', { goesAgain: true }));
    render();
    return carriedOut(bank.data!);
  };
  // The same again is the same booking, and its answer says so.
  if (bookingIds.sentAt([address, body]) === undefined) await hearFirst(address, askBank, wordsOf);
  return writeOnce(address, body, (sent) => {
    sentFrom.set(sent.requestId, from);
    return send(sent);
  }).catch((failure: unknown) => {
    // The statement shows by then whether it was booked.
    if (isBehind(failure)) void load(false);
    throw failure;
  });
}

/** What the status line says once it is done. Some answers say by themselves how it went. */
type Done = string | ((answer: BankAnswer) => string);
const told = (done: Done, answer: BankAnswer): string => (typeof done === 'string' ? done : done(answer));

interface Booking {
  path: string;
  body: Record<string, unknown>;
  /** What the person was shown that it costs. It does not tell one booking from another. */
  fee?: string;
  /** The day that the page put in by itself: after midnight it is another, and the booking still the same. */
  date?: string;
  done: Done;
  /** The form that it came from, which is empty afterwards. */
  form: string;
  after?(answer: BankAnswer): void;
  closes?: Act['closes'];
}

/** The fee that a refusal has named, by what was refused. Who presses the same again agrees to it, also before the page has read it anew. */
const namedFees = new Map<string, string>();

/** Next month's rent looks like this month's: the day tells which of them was meant. */
export function alreadyBooked(sentAt = Date.now()): string {
  const at = new Date(sentAt);
  const day = at.toDateString() === new Date().toDateString() ? '' : ` on ${formatDate(at.toISOString())}`;
  return `This was already booked${day}. It was not booked again.`;
}

/** Whoever pays by Enter goes on at the beginning of the emptied form: the next recipient would stand in the amount. */
function beginNext(form: string, paidIn: Element | null): void {
  const paid = formNamed(form);
  // A name that somebody still writes on is of the same account.
  if (!paid?.elements.namedItem('amount')) return;
  const fields = [...paid.querySelectorAll('input')];
  const place = fields.indexOf(paidIn as HTMLInputElement);
  const first = fields.find(({ value }, at) => !value && at < place);
  if (!first || inUse() !== paidIn || !matchMedia('(pointer: fine)').matches) return;
  first.focus({ preventScroll: true });
  // What they have typed since they pressed belongs there as well.
  const { value, defaultValue } = fields[place]!;
  if (value === defaultValue) return;
  fields[place]!.value = defaultValue;
  document.execCommand('insertText', false, value);
}

/** Sends a booking. Pressed again after a lost answer, it is the same booking and is carried out once. */
export async function book({ path, body: typed, fee: shown, date, done, form, after, closes }: Booking): Promise<boolean> {
  const address = bank.api + path;
  const body = withPlainAmount(typed);
  const wish = JSON.stringify([address, body]);
  const fee = namedFees.get(wish) ?? shown;
  namedFees.delete(wish);
  const sentAt = bank.demo ? undefined : bookingIds.sentAt([address, body]);
  const paidIn = document.activeElement;
  const isBooked = await act({
    work: () =>
      bookOnce(address, body, (sent) => send(path, { ...sent, fee, ...(date && { date }) })).catch((failure) => {
        const named = failure instanceof ApiError && textOf(failure.payload.fee);
        if (named) namedFees.set(wish, named);
        throw failure;
      }),
    done(answer) {
      // Where the page alone has asked again, it was this press that booked. What was rejected the first time was never booked.
      const isRepeated = sentAt !== undefined && answer.repeated && !answer.rejected;
      return isRepeated || answer.wasReversed ? alreadyBooked(sentAt) : told(done, answer);
    },
    form,
    name: nameOfBooking(body),
    keepsLists: true,
    after,
    closes,
  });
  if (isBooked) beginNext(form, paidIn);
  return isBooked;
}

interface Act {
  work(): Promise<BankAnswer>;
  done: Done;
  form?: string;
  name?: string;
  /** What was chosen for this booking holds for the next. */
  keepsLists?: boolean;
  after?(answer: BankAnswer): void;
  /** Puts the form away, unless somebody is at the next one in it. */
  closes?(): void;
}

/** Where in the bank somebody is. */
const place = (): Pick<typeof bank, 'tile' | 'selected' | 'customer' | 'holding'> => {
  const { tile, selected, customer, holding } = bank;
  return { tile, selected, customer, holding };
};

/**
 * Runs one write at the bank, whose answer is what the page shows. What is refused is said at its field too. Whoever has gone on meanwhile
 * stays where they are. Gives whether it went well.
 */
export async function act({ work, done, form = '', name, keepsLists = false, after, closes }: Act): Promise<boolean> {
  const focused = document.activeElement as HTMLElement | null;
  const [isThere, isUntouched] = [stillThere(), untouched()];
  const sent = formNamed(form);
  const empty = sent && formAsSent(sent, { keepsLists });
  let isOver = false;
  const taken = (answer: BankAnswer): string => {
    const now = place();
    const isShown = !!sent?.isConnected;
    // Reads that are under way know nothing of this.
    reads();
    show(answer);
    const isNextBegun = empty?.() === false || (!isUntouched() && !!sent?.contains(document.activeElement));
    after?.(answer);
    if (!isNextBegun) closes?.();
    // Gone from the page afterwards, the form has closed: it was there until now, or was put away while its person looked elsewhere.
    isOver = isShown || (!!closes && !isNextBegun);
    if (!isUntouched()) {
      Object.assign(bank, now);
      // What they have open by now did not come along.
      void load(false);
    }
    return [told(done, answer), newsOf(answer)?.words].filter(Boolean).join(' ');
  };
  const refused = await writing(work, taken, name);
  if (refused && isBehind(refused)) void load(false);
  // One that closes with its answer begins anew the next time.
  if (isOver && !sent?.isConnected) sent?.reset();
  // Selected since the press, an address would go with the letter that it lacks. An amount is another one.
  const { selectionEnd, inputMode } = (focused ?? {}) as Partial<HTMLInputElement>;
  if (refused && selectionEnd && !inputMode && isThere()) (focused as HTMLInputElement).setSelectionRange(selectionEnd, selectionEnd);
  if (refused && sent?.isConnected && sayRefusal(sent, refused)) unsayBeside();
  else if (isThere() && document.activeElement === document.body && focused?.isConnected) focused.focus({ preventScroll: true });
  return !refused;
}
