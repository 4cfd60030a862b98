// What the register makes of a company, such as its papers: read once, and anew when the company has changed.
import type { CompanyRecord } from '#company/rules/records.ts';
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from './api.ts';
import { COMPANY, type Read, render } from './page.ts';

/** What a company's documents follow from. */
const basisOf = ({ updatedAt, data, held, holderCount, splits, isin, cusip, symbol, lawfirm, listing }: CompanyRecord): string =>
  JSON.stringify([updatedAt, data, held, holderCount, splits, isin, cusip, symbol, lawfirm, listing]);

interface CompanyReads<Answer> {
  /** What was read last, also while it is read anew; nothing while the first read runs. */
  of(company: CompanyRecord): Read<Answer> | undefined;
  /** Sends a change; its answer is what the page shows from then on. */
  change(company: CompanyRecord, sending: () => Promise<Answer>): Promise<Answer>;
  again(company: CompanyRecord): void;
}

export function companyReads<Answer>(name: 'papers' | 'certificates'): CompanyReads<Answer> {
  const kept = new Map<string, { basis: string; answer: Read<Answer> }>();
  const reading = new Set<string>();
  const orders = new Map<string, ReturnType<typeof answerOrder>>();
  function orderOf(id: string): ReturnType<typeof answerOrder> {
    const order = orders.get(id) ?? answerOrder();
    orders.set(id, order);
    return order;
  }
  async function read(company: CompanyRecord): Promise<void> {
    const { id } = company;
    if (reading.has(id)) return;
    reading.add(id);
    const isWanted = orderOf(id).read();
    const answer = await api<Answer>(`${COMPANY}/${encodeURIComponent(id)}/${name}`).catch((failure: Error) => ({
      error: failure.message,
    }));
    // What was saved meanwhile is newer.
    if (isWanted()) kept.set(id, { basis: basisOf(company), answer });
    reading.delete(id);
    render();
  }
  return {
    of(company) {
      const known = kept.get(company.id);
      if (known?.basis !== basisOf(company)) void read(company);
      return known?.answer;
    },
    async change(company, sending) {
      const end = orderOf(company.id).write();
      let answer: Answer | undefined;
      try {
        answer = await sending();
        kept.set(company.id, { basis: basisOf(company), answer });
        return answer;
      } finally {
        // Of two changes at the same time the first can be answered last, without the other one: it is read again.
        const known = kept.get(company.id);
        if (end(!!answer) && known) kept.set(company.id, { ...known, basis: '' });
      }
    },
    again(company) {
      kept.delete(company.id);
      void read(company);
      render();
    },
  };
}
