// What the register makes of a company, such as its papers: read once, and anew when the company has changed.
import type { CompanyRecord } from '#company/rules/records.ts';
import { api } from './api.ts';
import { COMPANY, page, type Read, render } from './page.ts';

/** What a company's documents follow from. */
const basisOf = ({ updatedAt, data, holders, splits, isin, cusip, symbol, lawfirm, listing }: CompanyRecord): string =>
  JSON.stringify([updatedAt, data, holders, splits, isin, cusip, symbol, lawfirm, listing]);

export interface CompanyReads<Answer> {
  /** What was read last, also while it is read anew; nothing while the first read runs. */
  of(company: CompanyRecord): Read<Answer> | undefined;
  /** Takes what a change has answered. */
  take(company: CompanyRecord, answer: Answer): void;
}

export function companyReads<Answer>(name: 'papers' | 'certificates'): CompanyReads<Answer> {
  const kept = new Map<string, { basis: string; answer: Read<Answer> }>();
  const of = (company: CompanyRecord): Read<Answer> | undefined => {
    const basis = basisOf(company);
    const known = kept.get(company.id);
    const reading = `${name}-${company.id}`;
    if (known?.basis !== basis && !page.state.loading[reading]) {
      page.state.loading[reading] = true;
      void api<Answer>(`${COMPANY}/${encodeURIComponent(company.id)}/${name}`)
        .catch((failure: Error) => ({ error: failure.message }))
        .then((answer) => {
          kept.set(company.id, { basis, answer });
          page.state.loading[reading] = false;
          render();
        });
    }
    return known?.answer;
  };
  return { of, take: (company, answer) => void kept.set(company.id, { basis: basisOf(company), answer }) };
}
