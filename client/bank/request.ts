// How every screen talks to the bank. An example bank answers the same requests within the tab.
import { ApiError, textOf } from '#page/ask-server.ts';
import { type Arrived, bookingIds, hearFirst } from '#page/booking-ids.ts';
import { formatDate } from '#page/format.ts';
import { isUnsure, mayRetry, retry, waitsWithoutEnd } from '#page/retry.ts';
import { sayRefusal } from '#page/say-at-field.ts';
import { formAsSent } from '#page/sent-form.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { fill, working } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { stillThere, untouched } from '#windows/frames.ts';
import { ask, writeOnce } from './ask.ts';
import { answerInTab } from './demo.ts';
import { bank, render } from './page.ts';
import { formNamed } from './parts.ts';
import { accountRef } from './rules/book.ts';
import { withPlainAmount } from './rules/money.ts';
import type { BankAnswer, BankView } from './rules/records.ts';
import { wholeView } from './rules/whole-view.ts';
import { say, sayBeside, sayUnread, unsayBeside, unsayUnread } from './status-line.ts';

interface BankRequest {
  method?: string;
  body?: unknown;
  /** Whoever asks for it waits with a press. */
  goesAgain?: boolean;
}

/** What was said of an ended session. After the next sign-in it is no longer true. */
let signedOutWords = '';

export async function request<Answer>(path: string, { method = 'GET', body, goesAgain }: BankRequest = {}): Promise<Answer> {
  if (bank.demo) return (await answerInTab(path, { method, body })) as Answer;
  const signInAgain = bank.root.querySelector<HTMLElement>('[data-sign-in-again]')!;
  try {
    const answer = await ask<Answer>(bank.api + path, { method, body, goesAgain, otherwise: 'The bank is not available' });
    signInAgain.hidden = true;
    if (signedOutWords && bank.status.textContent === signedOutWords) say();
    signedOutWords = '';
    return answer;
  } catch (failure) {
    const isSignedOut = failure instanceof ApiError && failure.status === 401;
    signInAgain.hidden = !isSignedOut;
    if (isSignedOut) signedOutWords = failure.message;
    throw failure;
  }
}

/** The form or sheet in which something was pressed last. */
let pressed: Element | undefined;
export function followPresses(): void {
  for (const kind of ['click', 'submit'] as const) {
    const follow = ({ target }: Event): void => {
      pressed = (target as Element).closest('.bk-form, .bk-sheet') ?? undefined;
    };
    bank.view.addEventListener(kind, follow, { capture: true });
  }
}

/** What staff have open, so that the answer brings it along. */
function openThere(): string {
  const { back, tile, holding, selected, customer } = bank;
  if (!back) return '';
  if (tile === 'holdings' && holding) return `?${new URLSearchParams({ holding })}`;
  const open = new URLSearchParams({ ...(selected && { account: selected }), ...(customer && { customer }) });
  return open.size ? `?${open}` : '';
}

/** By request id, where it was pressed. */
const sentFrom = new Map<string, Element | undefined>();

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
      return carriedOut(await ask(`${api}?${sentTo(api)}`, { goesAgain: true, otherwise: 'The bank is not available' }));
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

const carriedOut = ({ arrived = [] }: BankView): Record<string, true> => Object.fromEntries(arrived.map((id) => [id, true]));

function wordsOf({ wish: [, body] }: Arrived): string {
  const { amount, ...sides } = body as { amount?: string };
  // Staff book the same for one customer after another.
  const accounts = (bank.back && bank.data?.accounts) || [];
  const named = accounts
    .filter(({ id }) => Object.values(sides).includes(accountRef(id)))
    .map(({ number, holderName }, at) => `${at ? ' and' : ' on'} ${number} (${holderName})`)
    .join('');
  return `${amount ? `Your booking of ${amount}${named}` : 'What you sent before'}, which had no answer, was carried out.`;
}

/** Names what was sent without an answer, here or in another window, since something else may have been booked meanwhile. */
function newsOf(view: BankView): { words: string; form?: Element } {
  const arrived = bookingIds.news(bank.api, carriedOut(view));
  if (!arrived.length) return { words: '' };
  return {
    words: `${arrived.map(wordsOf).join(' ')} Sent again as it was, it is not booked twice.`,
    form: sentFrom.get(arrived.at(-1)!.id),
  };
}

/** Names what had no answer there, so that the bank says whether it was carried out. */
function sentTo(api: string): string {
  const unanswered = bank.demo ? [] : bookingIds.unanswered(api);
  return unanswered.length ? `sent=${unanswered.map(({ id }) => id).join()}` : '';
}

/** Asks for the whole bank as it is then. */
async function askWhole<Answer extends BankView>(path: string, asked?: BankRequest): Promise<Answer> {
  const before = bank.data;
  const open = openThere();
  const known = bank.back && before?.state ? `${open ? '&' : '?'}known=${before.state}` : '';
  const sent = sentTo(bank.api);
  return wholeView(await request<Answer>(path + open + known + (sent && `${open || known ? '&' : '?'}${sent}`), asked), before);
}

/** Writes something; the answer is the whole bank as it is then. */
export const send = (path: string, body: unknown, method = 'POST'): Promise<BankAnswer> => askWhole<BankAnswer>(path, { method, body });

function show(data: BankView): void {
  bank.data = data;
  bank.dataAt = Date.now();
}

/** Whether whoever pressed last still looks there. */
let isAtPress = (): boolean => false;

const reads = newest();

/** Before anything could be read there is nothing else to press. */
function offerAgain(): void {
  if (bank.view.querySelector('button')) return;
  const again = async (): Promise<void> => {
    say('Loading…');
    await load();
    if (bank.data) say();
  };
  fill(bank.view, h('div', { class: 'state' }, h('button', { class: 'button', type: 'button', onclick: again }, 'Try again')));
}

/** Reads the bank anew, patiently where nobody hears of a failure. What was written meanwhile is newer than this answer. */
export async function load(tellsFailure = true): Promise<void> {
  const wanted = reads();
  const read = (): Promise<BankView> => (wanted() ? askWhole('') : Promise.reject(new Error('A later read asks instead')));
  try {
    const data = await (tellsFailure ? read() : retry(read, { waits: waitsWithoutEnd() }));
    if (!wanted()) return;
    unsayUnread();
    show(data);
    if (!bank.back) bank.selected ||= data.accounts[0]?.id ?? '';
    render();
    // While something else is sent, its answer tells.
    const { words, form } = isWriting ? { words: '' } : newsOf(data);
    if (!words) return;
    sayBeside(form, 'done', words, isAtPress());
    tellOtherWindows('bank-changed');
  } catch (failure) {
    if (!wanted() || !tellsFailure) return;
    sayUnread(failure as Error);
    if (!bank.data) offerAgain();
    // Once the line is back, the page knows how it stands without being asked.
    if (mayRetry(failure)) void load(false);
  }
}

/**
 * Whether the page may show too little now: without an answer nobody knows whether it was booked until the statement tells, and where
 * something no longer fits, somebody else was quicker.
 */
export const isBehind = (failure: unknown): boolean => isUnsure(failure) || (failure instanceof ApiError && failure.status === 409);

interface Booking {
  path: string;
  body: Record<string, unknown>;
  /** What the person was shown that it costs. It does not tell one booking from another. */
  fee?: string;
  /** The day that the page put in by itself: after midnight it is another, and the booking still the same. */
  date?: string;
  /** What the status line says once it is done. */
  done: Act['done'];
  /** The form that it came from, which is empty afterwards. */
  form: string;
  after?(answer: BankAnswer): void;
  closes?: Act['closes'];
}

/** The fee that a refusal has named, by what was refused. Who presses the same again agrees to it, also before the page has read it anew. */
const namedFees = new Map<string, string>();

/** Sends a booking. Pressed again after a lost answer, it is the same booking and is carried out once. */
export function book({ path, body: typed, fee: shown, date, done, form, after, closes }: Booking): Promise<boolean> {
  const address = bank.api + path;
  const body = withPlainAmount(typed);
  const wish = JSON.stringify([address, body]);
  const fee = namedFees.get(wish) ?? shown;
  namedFees.delete(wish);
  const sentAt = bank.demo ? undefined : bookingIds.sentAt([address, body]);
  return act({
    async work() {
      const answer = await bookOnce(address, body, (sent) => send(path, { ...sent, fee, ...(date && { date }) })).catch((failure) => {
        const named = failure instanceof ApiError && textOf(failure.payload.fee);
        if (named) namedFees.set(wish, named);
        throw failure;
      });
      // Asked for again by itself, it was this press that booked.
      return sentAt === undefined ? { ...answer, repeated: undefined } : answer;
    },
    done,
    form,
    keepsLists: true,
    sentAt,
    after,
    closes,
  });
}

interface Act {
  work(): Promise<BankAnswer>;
  /** Some answers say by themselves how it went. */
  done: string | ((answer: BankAnswer) => string);
  form?: string;
  /** What was chosen for this booking holds for the next. */
  keepsLists?: boolean;
  /** When it was sent before, without an answer. */
  sentAt?: number;
  after?(answer: BankAnswer): void;
  /** Puts the form away, unless somebody is at the next one in it. */
  closes?(): void;
}

/** Next month's rent looks like this month's: the day tells which of them was meant. */
export function alreadyBooked(sentAt = Date.now()): string {
  const at = new Date(sentAt);
  const day = at.toDateString() === new Date().toDateString() ? '' : ` on ${formatDate(at.toISOString())}`;
  return `This was already booked${day}. It was not booked again.`;
}

/** What can be pressed now, to be put to rest while something is written, and woken afterwards. */
function restButtons(): (isResting: boolean) => void {
  const pressed = [...bank.view.querySelectorAll('button')].filter((button) => !button.disabled);
  return (isResting) => {
    for (const button of pressed) {
      button.disabled = isResting;
      if (isResting) working.add(button);
      else working.delete(button);
    }
  };
}

/** Something is being sent. */
export let isWriting = false;

/**
 * Runs one write: nothing else can be pressed meanwhile, and the other windows read anew. `taken` shows the answer and says how it went.
 * Gives why it failed.
 */
export async function writing<Answer>(work: () => Promise<Answer>, taken: (answer: Answer) => string): Promise<unknown> {
  const rest = restButtons();
  const form = pressed;
  const isThere = stillThere();
  isAtPress = isThere;
  rest(true);
  isWriting = true;
  sayBeside(form, 'waits', 'Booking…');
  try {
    const answer = await work().finally(() => {
      isWriting = false;
    });
    // Before its field is emptied.
    const looks = isThere();
    rest(false);
    const words = taken(answer);
    render();
    sayBeside(form, 'done', words, looks);
    tellOtherWindows('bank-changed');
    return undefined;
  } catch (failure) {
    rest(false);
    sayBeside(form, 'bad', (failure as Error).message, isThere());
    return failure;
  }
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
export async function act({ work, done, form = '', keepsLists = false, sentAt, after, closes }: Act): Promise<boolean> {
  const focused = document.activeElement as HTMLElement | null;
  const [isThere, isUntouched] = [stillThere(), untouched()];
  const sent = formNamed(form);
  const empty = sent && formAsSent(sent, { keepsLists });
  let isOver = false;
  const refused = await writing(work, (answer) => {
    const now = place();
    const isShown = !!sent?.isConnected;
    // Reads that are under way know nothing of this.
    reads();
    show(answer);
    const isNextBegun = empty?.() === false || (!isUntouched() && !!sent?.contains(document.activeElement));
    after?.(answer);
    if (!isNextBegun) closes?.();
    isOver = isShown || (!!closes && !isNextBegun);
    if (!isUntouched()) {
      Object.assign(bank, now);
      // What they have open by now did not come along.
      void load(false);
    }
    // What was rejected the first time was never booked.
    const isRepeated = (answer.repeated && !answer.rejected) || answer.wasReversed;
    const how = isRepeated ? alreadyBooked(sentAt) : typeof done === 'string' ? done : done(answer);
    return [how, newsOf(answer).words].filter(Boolean).join(' ');
  });
  if (refused && isBehind(refused)) void load(false);
  // One that closes with its answer begins anew the next time.
  if (isOver && !sent?.isConnected) sent?.reset();
  if (refused && sent?.isConnected && sayRefusal(sent, refused)) unsayBeside();
  else if (isThere() && document.activeElement === document.body && focused?.isConnected) focused.focus({ preventScroll: true });
  return !refused;
}
