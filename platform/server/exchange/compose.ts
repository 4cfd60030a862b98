// What a term sheet says, as the fields of a listing. An outside assistant would read it; here plain rules do.
import type { RegisterFieldDef } from '#company/rules/records.ts';
import { countryCode } from '#contacts/rules/country-choice.ts';
import { CURRENCIES } from '../bank/rates.ts';
import { TEMPLATES } from './templates.ts';

/** What papers call a field besides its label. */
const OTHER_NAMES: Record<string, string[]> = {
  symbol: ['ticker', 'trading symbol'],
  name: ['security', 'title', 'name of the security', 'instrument'],
  issuer: ['company', 'the issuer'],
  units: ['units', 'number of units', 'number of shares', 'shares', 'issue size'],
  nominal: ['nominal', 'nominal value', 'denomination', 'par value'],
  refPrice: ['issue price', 'price', 'offer price'],
  couponRate: ['coupon', 'interest rate', 'interest'],
  couponsPerYear: ['frequency', 'interest payments', 'payment'],
  maturity: ['maturity date', 'redemption date', 'due'],
  useOfProceeds: ['use of proceeds', 'purpose'],
  network: ['blockchain', 'ledger'],
  domicile: ['country'],
  sector: ['industry'],
};

const KIND_WORDS: [kind: string, words: RegExp][] = [
  ['cd', /certificates? of deposit/i],
  ['note', /medium[- ]term notes?|\bnotes?\b/i],
  ['bond', /\bbonds?\b|coupon/i],
  ['fund', /\bfunds?\b/i],
  ['commodity', /commodit|\bgold\b|\bsilver\b/i],
  ['token', /crypto|utility token/i],
  ['asset', /\btokens?\b/i],
];

const FREQUENCIES: Record<string, string> = { annual: '1', yearly: '1', semi: '2', half: '2', quarter: '4', month: '12' };
/** A comma before one or two digits is a decimal comma: the whole paper writes its numbers so. */
const hasDecimalCommas = (papers: string): boolean => /\d,\d{1,2}(?![\d,])/.test(papers);

function plainNumber(text: string, decimalComma: boolean): string {
  const [group, point] = decimalComma ? ['.', ','] : [',', '.'];
  const grouped = text.replace(/['’ ](?=\d{3})/g, '').replaceAll(group, '');
  return /\d+(?:\.\d+)?/.exec(grouped.replaceAll(point, '.'))?.[0] ?? '';
}

/** The day and the month of two numbers. With strokes some write the day first and others the month: where both can be the month, nobody can tell. */
function dayAndMonth(sign: string, first: string, second: string, year: string): [day: string, month: string] | undefined {
  if (sign === '.') return [first, second];
  // In two digits even the year can stand first.
  if (year.length === 2) return undefined;
  if (Number(first) > 12 || first === second) return [first, second];
  return Number(second) > 12 ? [second, first] : undefined;
}

function readDay(text: string): string {
  const [, first, sign, second, year] = /^(\d\d?)\s*([./-])\s*(\d\d?)\s*\2\s*(\d{4}|\d\d)(?!\d)/.exec(text) ?? [];
  let plain = /^\d{4}-\d\d-\d\d/.exec(text)?.[0];
  if (year) {
    const [day, month] = dayAndMonth(sign!, first!, second!, year) ?? [];
    if (!day || !month) return '';
    plain = `${year.padStart(4, '20')}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  }
  const date = new Date(plain ?? `${text} UTC`);
  // Of "June 2031" the first would be taken, and of 31 February a day in March.
  const numbers = (plain ?? text).match(/\d+/g)?.map((number) => Number(number) % 100) ?? [];
  const isWhole = numbers.length > 1 && numbers.includes(date.getUTCDate()) && numbers.includes(date.getUTCFullYear() % 100);
  return isWhole ? date.toISOString().slice(0, 10) : '';
}

function readValue({ key, type, options }: RegisterFieldDef, text: string, decimalComma: boolean): string {
  if (key === 'currency') return CURRENCIES.find((currency) => text.toUpperCase().includes(currency)) ?? '';
  if (key === 'couponsPerYear') {
    const word = Object.keys(FREQUENCIES)
      .toReversed()
      .find((one) => text.toLowerCase().includes(one));
    return word ? FREQUENCIES[word]! : '';
  }
  if (key === 'symbol')
    return text
      .toUpperCase()
      .replace(/[^A-Z0-9]/g, '')
      .slice(0, 12);
  if (type === 'country') return countryCode(text, 'en');
  if (type === 'date') return readDay(text);
  if (['int', 'amount', 'decimal'].includes(type)) return plainNumber(text, decimalComma);
  if (options) return options.map((option) => (typeof option === 'string' ? option : option[0])).find((value) => value === text) ?? '';
  return text;
}

interface Composed {
  kind: string;
  data: Record<string, string>;
  /** Lines for a person to look at. */
  check: string[];
}

/** Reads lines such as "Coupon: 4.25 % a year". */
export function composeSheet(papers: string): Composed {
  const kind = KIND_WORDS.find(([, words]) => words.test(papers))?.[0] ?? 'share';
  const said = new Map<string, string>();
  for (const line of papers.split(/\r?\n/)) {
    const words = line.trim();
    const sign = words.search(/[:\t]/);
    const label = words.slice(0, sign).trim().toLowerCase();
    const value = words.slice(sign + 1).trim();
    if (sign > 1 && sign <= 60 && value && !said.has(label)) said.set(label, value);
  }
  const decimalComma = hasDecimalCommas(papers);
  const data: Record<string, string> = {};
  const check: string[] = [];
  for (const field of TEMPLATES[kind]!.flatMap(({ fields }) => fields)) {
    if (field.type === 'readonly') continue;
    const text = [field.label.toLowerCase(), ...(OTHER_NAMES[field.key] ?? [])].map((name) => said.get(name)).find(Boolean);
    const value = text && readValue(field, text, decimalComma);
    if (value) data[field.key] = value;
    else if (text) check.push(`${field.label}: the papers say "${text.slice(0, 80)}"`);
    else if (field.required) check.push(`${field.label}: not found in the papers`);
  }
  return { kind, data, check };
}
