// How the bank answers. Every screen is drawn from one whole view, and so each write answers with it. A service says here what it adds to
// that view, and what is asked of it stands in its own `routes.ts`.
import type { BankAnswer, BankView } from '#bank/rules/records.ts';
import type { Database } from '../base/data/database.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { answeredBefore, once } from '../base/requests/once.ts';
import { servicesOf } from '../base/services.ts';

export const DIVISION = 'holvant';
export const BANK = `/marketplace/api/bank/${DIVISION}`;
export const STAFF = `/admin/api/bank/${DIVISION}`;

type Part = (asked: Asked, database: Database) => Partial<BankView>;

interface Answers {
  /** Adds to what everybody of this side sees with every answer. */
  show(part: Part): void;
  /** The whole bank as it is now, with what the request made. */
  answer(asked: Asked, made?: Partial<BankAnswer>): Response;
  /** Carries a write out once, however often its request comes, and says when it had been. Money moves within `work`. */
  once(asked: Asked, requestId: string, work: () => Partial<BankAnswer>): Response;
}

function answersFrom(platform: Platform, path: string): Answers {
  const parts: Part[] = [];
  /** Which of these requests of theirs were. What the bank answered with a no was not. */
  const carriedOut = (asked: Asked, sent: readonly string[]): string[] => {
    const answered = answeredBefore<{ refused?: string; rejected?: string }>(platform.database, asked.get('person').id, path);
    // The card terminal writes its ids without hyphens.
    const outcomes = new Map(Object.entries(answered).map(([id, outcome]) => [id.replaceAll('-', ''), outcome]));
    return sent.filter((id) => {
      const outcome = outcomes.get(id.replaceAll('-', ''));
      return outcome !== undefined && !outcome?.refused && !outcome?.rejected;
    });
  };
  const answer = (asked: Asked, made: Partial<BankAnswer> = {}): Response => {
    const view: BankView = { accounts: [] };
    for (const part of parts) Object.assign(view, part(asked, platform.database));
    const sent = asked.req.query('sent');
    if (sent) view.arrived = carriedOut(asked, sent.split(','));
    return asked.json({ ...made, ...view } satisfies BankAnswer);
  };
  return {
    show: (part) => void parts.push(part),
    answer,
    once(asked, requestId, work) {
      let isNew = false;
      const made = once(asked, platform, requestId, () => {
        isNew = true;
        return work();
      });
      return answer(asked, { ...made, ...(!isNew && { repeated: true as const }) });
    },
  };
}

declare module '../base/services.ts' {
  interface Services {
    bankAnswers: { member: Answers; staff: Answers };
  }
}

/** What the bank tells its members, and what its staff. */
export const bankAnswers = (platform: Platform): { member: Answers; staff: Answers } =>
  (servicesOf(platform.database).bankAnswers ??= {
    member: answersFrom(platform, `${BANK}/me/`),
    staff: answersFrom(platform, `${STAFF}/`),
  });
