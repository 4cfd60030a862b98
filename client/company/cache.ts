// What the server keeps for a company beside the register: its books, its payroll. Read when it is first shown, and again when what it
// rests on has changed; what was there stays in sight until then, since somebody may be writing in it.
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { thisDay } from '#page/drawing/this-day.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { companyAddress, isUnseen, type Method, sendChange } from './calls.ts';
import type { CompanyRecord } from './rules/records.ts';
import { redrawPanel } from './section.ts';

/** What windows call it when something of a company's own was changed: its books follow from its payroll, and its payroll from its books. */
const changedIn = (id: string): string => `company/${id}`;

/** Stands for what an answer rests on while another window knows more; the part that is shown stays. */
const NOT_READ = '?';

interface Entry<Answer> {
  answer?: Answer;
  /** Why it could not be read. */
  error?: string;
  /** What the answer rests on. */
  basis?: string;
  order: ReturnType<typeof answerOrder>;
  reading: boolean;
  /** Asked for while another read ran: the last such question follows at once. */
  next?: string;
  /** The part that somebody chose last, until it is there. */
  chosen?: string;
}

interface Known<Answer> {
  answer?: Answer;
  error?: string;
  /** The answer is out of date, and its next is on the way. */
  waits: boolean;
  reading: boolean;
}

interface CompanyCache<Answer> {
  /** What there is to show; reads it when there is nothing yet, or when it is out of date. */
  of(company: CompanyRecord): Known<Answer>;
  /** Reads it, or another part of it, such as another year. */
  read(company: CompanyRecord, query?: string): Promise<void>;
  /** Sends a change. A failure is told, and gives false; `taken` runs before the answer is drawn. */
  call(company: CompanyRecord, change: string, body: object, done: string, more?: CallWays): Promise<boolean>;
  /** Something else has changed it: it is read anew when it is next shown. */
  outdate(id: string): void;
}

export interface CallWays {
  method?: Method;
  /** The form that is sent: what is refused in it is explained at its field. */
  form?: HTMLElement;
  /** Where the change has an address of its own. */
  address?: string;
  /** What tells that it is the same change as before, though something else stands in it now. */
  same?: string;
  taken?(): void;
  /** No answer came: nobody knows whether it was done, until it is read. */
  isLost?(): void;
}

interface Ways<Answer> {
  /** What an answer rests on in the company's data. */
  basisOf(company: CompanyRecord): string;
  /** Asks again for the part that an answer shows. */
  queryOf?(shown: Answer): string;
  /** Where the same change can be meant anew: what somebody saw when they pressed. */
  seen?(shown: Answer): unknown;
}

export function companyCache<Answer>(path: string, { basisOf, queryOf = () => '', seen = () => '' }: Ways<Answer>): CompanyCache<Answer> {
  const entries = new Map<string, Entry<Answer>>();
  // It is also changed on other devices, and by others who decide on it: whoever comes back to the window sees how it stands now.
  addEventListener('focus', () => {
    for (const id of entries.keys()) outdate(id, NOT_READ);
  });
  hearOtherWindows('record-saved', ({ record }) => {
    const found = [...entries.keys()].find((id) => record === changedIn(id));
    if (found === undefined) return;
    outdate(found, NOT_READ);
    redrawPanel();
  });
  const entryOf = (id: string): Entry<Answer> => {
    const entry = entries.get(id) ?? { order: answerOrder(), reading: false };
    entries.set(id, entry);
    return entry;
  };

  /** The part that is shown, or was chosen and is on its way. */
  const partOf = ({ chosen, answer }: Entry<Answer>): string => chosen || (answer ? queryOf(answer) : '');

  async function read(company: CompanyRecord, query = entryOf(company.id).chosen ?? ''): Promise<void> {
    const entry = entryOf(company.id);
    entry.chosen = query;
    if (entry.reading) {
      entry.next = query;
      return;
    }
    entry.reading = true;
    entry.error = undefined;
    const basis = basisOf(company);
    const isWanted = entry.order.read();
    try {
      const answer = await api<Answer>(companyAddress(company.id) + path + query, { headers: thisDay() });
      if (isWanted()) Object.assign(entry, { answer, basis, error: undefined, chosen: entry.next });
    } catch (failure) {
      if (isWanted()) entry.error = (failure as Error).message;
    }
    entry.reading = false;
    const { next } = entry;
    entry.next = undefined;
    if (next !== undefined) void read(company, next);
    redrawPanel();
  }

  function outdate(id: string, basis?: string): void {
    const entry = entryOf(id);
    // An answer under way does not know of it yet.
    entry.order.write()(true);
    entry.basis = basis;
    entry.error = undefined;
  }

  return {
    read,
    of(company) {
      const entry = entryOf(company.id);
      const isOld = !entry.answer || entry.basis !== basisOf(company);
      // What another section has outdated, such as the books after a payroll, has no basis: the server says which part comes first.
      if (isOld && !entry.error && !entry.reading)
        void read(company, entry.chosen ?? (entry.answer && entry.basis !== undefined ? queryOf(entry.answer) : ''));
      return { answer: entry.answer, error: entry.error, waits: isOld && !entry.error, reading: entry.reading };
    },
    async call(company, change, body, done, { method = 'POST', taken, isLost, form, address, same: known } = {}) {
      const entry = entryOf(company.id);
      const ended = entry.order.write();
      const same = known ?? JSON.stringify([body, entry.answer && seen(entry.answer)]);
      try {
        const answer = await sendChange<Answer>(
          address ?? companyAddress(company.id) + path + change,
          body,
          method,
          method === 'POST' ? same : undefined,
        );
        const isUncertain = ended(true);
        // An answer has the part that was shown at the press. Another one may have been chosen before or since.
        const now = partOf(entry);
        const isShown = !now || now === queryOf(answer);
        if (isShown) Object.assign(entry, { answer, basis: basisOf(company), error: undefined, chosen: entry.next });
        if (done) toast(done);
        taken?.();
        tellOtherWindows('record-saved', { record: changedIn(company.id) });
        if (isUncertain || !isShown) void read(company, now || queryOf(answer));
        redrawPanel();
        return true;
      } catch (failure) {
        ended(false);
        toast((failure as Error).message, 'error');
        if (form) sayRefusal(form, failure);
        if (mayRetry(failure)) isLost?.();
        if (isUnseen(failure)) void read(company, partOf(entry));
        return false;
      }
    },
    outdate: (id) => outdate(id),
  };
}
