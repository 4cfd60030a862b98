// For tests: a register, books and a payroll that answer when they are let, and remember what they were sent.
import { vi } from 'vitest';
import { withChanges } from '#page/rules/record-changes.ts';
import type { CompanyBooks } from './rules/books.ts';
import type { CompanyPayroll } from './rules/payroll.ts';
import type { CompanyRecord, CorporateState } from './rules/records.ts';

export interface Sent {
  method: string;
  path: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into what was sent
  body: any;
}

export const sent: Sent[] = [];
export const answers: {
  register: Partial<CorporateState>;
  /** The entries of each year. */
  years: Record<number, number>;
  listings?: object[];
  /** The next change is refused with these words. */
  refusal?: string;
  refusedWith?: number;
  /** Whatever is sent there arrives, and its answer doesn't. */
  lostAt?: string;
  contracts?: object[];
} = { register: {}, years: {} };

const holding = new Map<string, Promise<void>>();
/** Keeps the next answers of all addresses that end or begin so until the function given back is called. */
export function hold(address: string): () => void {
  let resolve!: () => void;
  holding.set(address, new Promise<void>((answer) => (resolve = answer)));
  return () => {
    holding.delete(address);
    resolve();
  };
}
let waiting = 0;
export const held = (): number => waiting;

const step = (label: string, done: boolean) => ({ label, done });

export function companyWith(some: Partial<CompanyRecord>): CompanyRecord {
  return {
    no: 'CR-000001',
    symbol: '',
    name: 'Lantern',
    data: { issuer: 'Lantern', city: 'Vienna', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1.00' },
    steps: ['Data', 'Holders', 'Conversion', 'Register', 'Resolution', 'Law firm'].map((label, place) => step(label, place < 1)),
    ready: false,
    holders: [{ id: 'anna', name: 'Anna', email: '', address: '', shares: '10' }],
    holderCount: 1,
    held: '10',
    splits: [],
    documents: [],
    board: [],
    meetings: [],
    assets: [],
    assetEvents: [],
    lawfirm: {},
    codes: {},
    ...{ isin: '', cusip: '', commonCode: '', wkn: '', cfi: '', fisn: '', design: '', updatedAt: '' },
    id: '',
    ...some,
  };
}

const register = (): CorporateState => ({
  companies: [],
  applications: [],
  registered: true,
  created: '',
  open: '',
  sections: [
    {
      title: 'Company',
      fields: [
        { key: 'issuer', label: 'Name', type: 'text', required: true },
        { key: 'city', label: 'City', type: 'text' },
        { key: 'shares', label: 'Shares', type: 'shares' },
      ],
    },
  ],
  isic: [],
  currencies: ['EUR'],
  lawFirm: 'Law firm',
  assetKinds: [['bond', 'Bond']],
  documentKinds: [['other', 'Other']],
  review: [],
  formation: { zone: {} as CorporateState['formation']['zone'], board: [], maxFounders: 1 },
  fees: { form: { once: '', monthly: '' }, transform: { once: '', monthly: '' }, set: false },
  paying: { transfer: null, card: false },
  ...answers.register,
});

function books(year: number): CompanyBooks {
  const none = { debit: '0.00', credit: '0.00' };
  return {
    currency: 'EUR',
    count: answers.years[year] ?? 0,
    years: Object.keys(answers.years).map(Number).reverse(),
    year,
    chart: [{ code: '1000', name: 'Bank' }],
    capital: '1000.00',
    capitalBooked: true,
    entries: [],
    trialBalance: { asOf: '', rows: [], ...none },
    profitAndLoss: { from: '', to: '', income: [], expenses: [], totalIncome: '0.00', totalExpenses: '0.00', result: '0.00' },
    balanceSheet: {
      ...{ asOf: '', balanced: true, assets: [], liabilities: [], equity: [] },
      ...{ totalAssets: '0.00', totalLiabilities: '0.00', totalEquity: '0.00', totalLiabilitiesAndEquity: '0.00' },
    },
    audits: [],
  };
}

const payroll = (): CompanyPayroll => ({
  currency: 'EUR',
  today: '2026-12-23',
  month: '2026-12',
  contractTypes: [['permanent', 'Permanent']],
  templates: [],
  settings: { template: '', employee: '', employer: '', deduction: '', deductionCap: '', allowance: '', brackets: [] },
  employees: [],
  runs: [],
});

function answerTo({ pathname, searchParams }: URL, body: Sent['body']): object {
  if (pathname.includes('/books')) return books(Number(searchParams.get('year') ?? body?.year) || 2026);
  if (pathname.includes('/payroll')) return payroll();
  if (pathname.includes('/futures')) return { units: ['t'], contracts: answers.contracts ?? [] };
  if (pathname.includes('/xchg/listings')) return { mine: answers.listings ?? [] };
  if (pathname.endsWith('/corporate') && body) {
    const made = companyWith({ id: String(body.requestId), data: body.data as CompanyRecord['data'] });
    answers.register.companies = [...(answers.register.companies ?? []), made];
    return { ...register(), created: made.id };
  }
  const [company] = answers.register.companies ?? [];
  if (company && body?.changes) {
    Object.assign(company, withChanges(company, body.changes).record);
    company.holderCount = company.holders.length;
  }
  return register();
}

vi.spyOn(window, 'fetch').mockImplementation(async (input, { method = 'GET', body } = {}) => {
  const address = new URL(String(input), location.href);
  const read = body ? JSON.parse(String(body)) : undefined;
  sent.push({ method, path: address.pathname, body: read });
  const key = [...holding.keys()].find((one) => address.pathname.endsWith(one) || (one.endsWith('/') && address.pathname.startsWith(one)));
  waiting += 1;
  await holding.get(key ?? '');
  waiting -= 1;
  const { refusal } = answers;
  if (refusal && method !== 'GET') {
    answers.refusal = undefined;
    return Response.json({ error: refusal }, { status: answers.refusedWith ?? 400 });
  }
  if (answers.lostAt && method !== 'GET' && address.pathname.endsWith(answers.lostAt)) throw new TypeError('lost');
  return Response.json(answerTo(address, read));
});
