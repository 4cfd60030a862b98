// A company's way to the exchange, for all who show it and for the register itself: which step is open, and what each one sends.
import { type CompanyRecord, STEP } from './records.ts';

type Of<Field extends keyof CompanyRecord> = Pick<CompanyRecord, Field>;

/** Once the law firm has a company's papers, its data and shareholders stay as they are. */
export const isFixed = ({ lawfirm }: Of<'lawfirm'>): boolean => !!lawfirm.receivedAt;

/** They follow from a conversion. */
const CONVERTED = ['currency', 'shares', 'nominal'];

export const isFieldFixed = (company: Of<'lawfirm' | 'splits'>, key: string): boolean =>
  isFixed(company) || (company.splits.length > 0 && CONVERTED.includes(key));

/** Until the conversion is filed with the local register. */
export const canConvert = ({ steps }: Of<'steps'>): boolean => !steps[STEP.filing]?.done;

/** The two proofs of a conversion. */
export const takesProofs = (company: Of<'lawfirm' | 'splits'>): boolean => company.splits.length > 0 && !isFixed(company);

/** Where the notarised resolution is: at home, on its way to the law firm, or there. One that came back is at home, and says why. */
export function papersAt({ lawfirm }: Of<'lawfirm'>): 'home' | 'way' | 'firm' {
  if (lawfirm.receivedAt) return 'firm';
  return lawfirm.sentAt ? 'way' : 'home';
}

export const canSendPapers = ({ steps }: Of<'steps'>): boolean => !!steps[STEP.filing]?.done && !!steps[STEP.resolution]?.done;

export const hasCodes = ({ isin, cusip }: Of<'isin' | 'cusip'>): boolean => !!(isin || cusip);

/** What a step sends, below the company's own address. */
export interface StepCall {
  path: string;
  body: object;
  method?: 'PUT';
}

/** Numbers go as they were typed, or plain: the register reads both. */
export const convertCall = (shares: string): StepCall => ({ path: 'split', body: { shares } });
export const uploadCall = (kind: string, name: string, contentBase64: string): StepCall => ({
  path: 'documents',
  body: { kind, name, contentBase64 },
});
export const sendPapersCall = (reference: string): StepCall => ({ path: 'lawfirm/sent', body: { reference } });
export const codesCall = (codes: readonly { name: string; value: string }[]): StepCall => ({
  path: 'identifiers',
  body: Object.fromEntries(codes.map(({ name, value }) => [name, value.trim()])),
  method: 'PUT',
});
export const formationCall: StepCall = { path: 'formation/documents', body: {} };
export const meetingCall = (agenda: string): StepCall => ({ path: 'board/meetings', body: { agenda } });

/** What a member uploads for a company. */
const MOST_BYTES = 10 * 1024 * 1024;
export const TOO_LARGE = 'A file may be at most 10 MB';
export const isTooLarge = (bytes: number): boolean => bytes > MOST_BYTES;
