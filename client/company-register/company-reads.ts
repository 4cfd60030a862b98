// What the register makes of a company, such as its papers: read once, and anew when the company has changed.
import type { CompanyRecord } from '#company/rules/records.ts';
import { api } from './api.ts';
import { COMPANY, type Read, render } from './page.ts';

/** What a company's documents follow from. */
const basisOf = ({ updatedAt, data, held, holderCount, splits, isin, cusip, symbol, lawfirm, listing }: CompanyRecord): string =>
  JSON.stringify([updatedAt, data, held, holderCount, splits, isin, cusip, symbol, lawfirm, listing]);

interface CompanyReads<Answer> {
  /** What was read last, also while it is read anew; nothing while the first read runs. */
  of(company: CompanyRecord): Read<Answer> | undefined;
  /** Takes what a change has answered. */
  take(company: CompanyRecord, answer: Answer): void;
  again(company: CompanyRecord): void;
}

export function companyReads<Answer>(name: 'papers' | 'certificates'): CompanyReads<Answer> {
  const kept = new Map<string, { basis: string; answer: Read<Answer> }>();
  const reading = new Set<string>();
  async function read(company: CompanyRecord): Promise<void> {
    const { id } = company;
    if (reading.has(id)) return;
    reading.add(id);
    const answer = await api<Answer>(`${COMPANY}/${encodeURIComponent(id)}/${name}`).catch((failure: Error) => ({
      error: failure.message,
    }));
    kept.set(id, { basis: basisOf(company), answer });
    reading.delete(id);
    render();
  }
  return {
    of(company) {
      const known = kept.get(company.id);
      if (known?.basis !== basisOf(company)) void read(company);
      return known?.answer;
    },
    take: (company, answer) => void kept.set(company.id, { basis: basisOf(company), answer }),
    again(company) {
      kept.delete(company.id);
      void read(company);
      render();
    },
  };
}
