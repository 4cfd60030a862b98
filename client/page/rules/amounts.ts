// Amounts, prices and counts that people type, read in one way on pages and on the server. What could mean two things is no amount: a
// comma taken for the wrong mark would make a hundred times the money.
//
// A field says once how it is written, and both sides read it so:
//
//   const SALARY: AmountField = { notation: 'point', decimals: 2 };
//   const salary = readAmount(typed, SALARY) ?? refuse(400, wantedAmount('Enter a salary such as 3200.00', typed, SALARY), { field: 'salary' });
//
// `readAmount` gives a plain decimal text ("1234.5"), for records and exact arithmetic; `readCents` gives money in whole cents. The page
// says a refusal at the field that it names (`sayRefusal` of #page/forms/say-at-field.ts).
import { withoutWideSigns } from './searchable.ts';

/**
 * `point`: 1,234.50, as the bank, the exchange and a company's books write it.
 * `comma`: 1.234,50, as the register writes it, whose fields put the points in by themselves; a decimal point is taken where it can be
 * nothing else, as in 1.5.
 * `either`: both, wherever only one of them can be meant.
 */
export type Notation = 'point' | 'comma' | 'either';

export interface AmountField {
  notation: Notation;
  /** The most decimals that it takes: none for a count, two for money. */
  decimals: number;
}

export const MONEY: AmountField = { notation: 'point', decimals: 2 };

const LONGEST = 40;

/** The zeros of the digits that devices write in Arabic, Persian, Marathi, Bengali and Burmese; the others follow each. */
const ZEROS = ['٠', '۰', '०', '০', '၀'].map((zero) => zero.charCodeAt(0));

export const withPlainDigits = (text: string): string =>
  withoutWideSigns(text).replace(/\p{Nd}/gu, (digit) => {
    const zero = ZEROS.find((first) => digit.charCodeAt(0) >= first && digit.charCodeAt(0) < first + 10);
    return zero === undefined ? digit : String(digit.charCodeAt(0) - zero);
  });

/** Thousands in groups of three with one mark throughout; nobody groups after a leading 0. */
const GROUPED = { '.': /^[1-9]\d{0,2}(?:([,'’٬\s])\d{3})(?:\1\d{3})*$/u, ',': /^[1-9]\d{0,2}(?:([.'’٬\s])\d{3})(?:\1\d{3})*$/u };
const GROUPED_IN_INDIA = /^[1-9]\d?(?:,\d{2})*,\d{3}$/;

/** Reads a text in which this mark stands before the decimals. */
function readWith(mark: '.' | ',', text: string, most: number): string | undefined {
  const [whole = '', decimals, ...more] = text.split(mark);
  const isWhole = /^\d+$/.test(whole) || GROUPED[mark].test(whole) || (mark === '.' && GROUPED_IN_INDIA.test(whole));
  if (!isWhole || more.length || (decimals !== undefined && !/^\d+$/.test(decimals)) || (decimals?.length ?? 0) > most) return undefined;
  const plain = whole.replace(/\D/g, '').replace(/^0+(?=\d)/, '');
  return decimals === undefined ? plain : `${plain}.${decimals}`;
}

/** What a text can mean, by either mark. */
function meanings(typed: string, { decimals }: AmountField): { text: string; point?: string; comma?: string } {
  const text = withPlainDigits(typed.trim());
  if (text.length > LONGEST) return { text };
  // The Arabic decimal mark means nothing else.
  if (text.includes('٫') && !text.includes('.')) {
    const plain = readWith('.', text.replace('٫', '.'), decimals);
    return { text, point: plain, comma: plain };
  }
  return { text, point: readWith('.', text, decimals), comma: readWith(',', text, decimals) };
}

/** What somebody typed, as a plain decimal text. Undefined when it cannot be read for certain. */
export function readAmount(typed: string, field: AmountField): string | undefined {
  const { text, point, comma } = meanings(typed, field);
  if (field.notation === 'comma') return comma ?? (/^\d+\.\d+$/.test(text) ? point : undefined);
  if (field.notation === 'point' && text.includes('.')) return point;
  // In 1,234 the comma can be a decimal comma where three decimals are taken.
  if (point !== undefined && comma !== undefined && point !== comma) return undefined;
  return field.notation === 'point' ? point : (point ?? comma);
}

/** Money in whole cents: exact, since no amount has more digits than a number holds. */
export function readCents(typed: string, notation: Notation = 'point'): number | undefined {
  const [whole = '', decimals = ''] = (readAmount(typed, { notation, decimals: 2 }) ?? '').split('.');
  return whole && whole.length <= 13 ? Number(whole + decimals.padEnd(2, '0')) : undefined;
}

/** Why an amount was refused: what the field wants, and how to write what was probably meant. */
export function wantedAmount(wanted: string, typed: string, field: AmountField): string {
  const { text, point, comma } = meanings(typed, field);
  const written = [...new Set([comma, point])]
    .filter((plain) => plain !== undefined)
    .map((plain) => (field.notation === 'comma' ? plain.replace('.', ',') : plain))
    .filter((plain) => plain !== text && readAmount(plain, field) !== undefined);
  return written.length ? `${wanted}. For ${text} write ${written.join(' or ')}.` : wanted;
}
