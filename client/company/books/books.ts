// The books of each company, as the server last answered them.
import { companyCache } from '../cache.ts';
import type { CompanyBooks } from '../rules/books.ts';
import type { CompanyRecord } from '../rules/records.ts';

const companyBooksBasis = ({ data }: CompanyRecord): string => [data.currency, data.shares, data.nominal].join('|');

const yearQuery = (year: string | number): string => `?year=${encodeURIComponent(year)}`;

export const companyBooks = companyCache<CompanyBooks>('/books', { basisOf: companyBooksBasis, queryOf: ({ year }) => yearQuery(year) });

export const loadCompanyBooks = (company: CompanyRecord, year: string | number): Promise<void> =>
  companyBooks.read(company, yearQuery(year));

/** Each change names the year that is shown, and answers with it. What has a day of its own is the same, whichever year is shown by then. */
export const companyBooksCall = (company: CompanyRecord, path: string, body: object, done: string, form?: HTMLElement): Promise<boolean> =>
  companyBooks.call(company, path, { ...body, year: companyBooks.of(company).answer?.year }, done, {
    form,
    same: 'date' in body ? JSON.stringify(body) : undefined,
  });
