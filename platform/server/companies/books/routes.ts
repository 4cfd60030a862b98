// A company's books: what is posted, reversed and audited answers with the books as they stand then.
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { list, number, optional, readFields, record, text, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { followReversal } from '../project.ts';
import { type Company, ownCompany } from '../store.ts';
import { runAudit } from './audits.ts';
import { booksOf } from './books.ts';
import { dayOfAsked } from './day.ts';
import { postEntry, readEntry, reverseEntry } from './journal.ts';

const line = record({ account: textUpTo(10), debit: textUpTo(40), credit: textUpTo(40) });
const MOST_LINES = 500;

export function bookRoutes(app: App, platform: Platform, companyAt: string): void {
  const { database } = platform;
  const own = (asked: Asked): Company => ownCompany(database, asked.get('person').id, asked.req.param('id')!);
  const answer = (asked: Asked, year?: number): Response => asked.json(booksOf(database, own(asked), { year, day: dayOfAsked(asked) }));

  app.get(`${companyAt}/books`, (asked) => answer(asked, Number(asked.req.query('year')) || undefined));

  app.post(`${companyAt}/books/entries`, async (asked) => {
    const { year, requestId, ...typed } = await readFields(asked, {
      date: text,
      description: textUpTo(200),
      lines: list(line),
      year: optional(number),
      requestId: text,
    });
    if (typed.lines.length > MOST_LINES) refuse(400, `An entry has at most ${MOST_LINES} lines.`);
    const { id } = own(asked);
    once(asked, platform, requestId, () => postEntry(database, id, readEntry(typed, dayOfAsked(asked))));
    return answer(asked, year);
  });

  app.post(`${companyAt}/books/entries/:no/reverse`, async (asked) => {
    const { year, requestId } = await readFields(asked, { year: optional(number), requestId: text });
    const { id } = own(asked);
    const no = Number(asked.req.param('no'));
    if (!Number.isSafeInteger(no)) refuse(404, 'There is no such entry.');
    once(asked, platform, requestId, () => {
      reverseEntry(database, id, no, { day: dayOfAsked(asked) });
      followReversal(database, id, no);
    });
    return answer(asked, year);
  });

  app.post(`${companyAt}/books/audits`, async (asked) => {
    const { year, requestId } = await readFields(asked, { year: optional(number), requestId: text });
    const company = own(asked);
    once(asked, platform, requestId, () => runAudit(database, company, dayOfAsked(asked), year));
    return answer(asked, year);
  });
}
