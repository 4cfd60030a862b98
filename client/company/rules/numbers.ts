// How numbers are written for a company and read from what people typed. No amount passes through a floating-point number.

/** A whole number as the device's language writes it; what is none stays as it is. */
export function companyNumber(value: string | number | undefined, language?: string): string {
  const text = String(value ?? '0');
  return /^-?\d+$/.test(text) ? BigInt(text).toLocaleString(language) : text;
}

/** A decimal text as money: groups of three, and at least two decimals. */
export function companyMoney(value: string | undefined): string {
  const [, sign, whole, decimals = ''] = /^(-?)(\d+)(?:\.(\d*))?$/.exec(value ?? '0') ?? [];
  if (whole === undefined) return value ?? '';
  return `${sign}${BigInt(whole).toLocaleString('en-US')}.${decimals.padEnd(2, '0')}`;
}

/** Money that a person types, in cents; 0 for what is no amount. */
export function companyCents(typed: string): bigint {
  const [, whole, decimals = ''] = /^(\d{1,13})(?:\.(\d{1,2}))?$/.exec(typed.replace(/[,'’\s]/g, '')) ?? [];
  return whole === undefined ? 0n : BigInt(whole + decimals.padEnd(2, '0'));
}

/** Cents as a decimal text. */
export function centsText(cents: bigint | number): string {
  const digits = String(cents).replace('-', '').padStart(3, '0');
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** The zeros of the digits that devices write in Arabic, Persian, Marathi, Bengali and Burmese; the others follow each. */
const ZEROS = ['٠', '۰', '०', '০', '၀'].map((zero) => zero.charCodeAt(0));

const withPlainDigits = (text: string): string =>
  text.replace(/\p{Nd}/gu, (digit) => {
    const zero = ZEROS.find((first) => digit.charCodeAt(0) >= first && digit.charCodeAt(0) < first + 10);
    return zero === undefined ? digit : String(digit.charCodeAt(0) - zero);
  });

const GROUPED = /^\d{1,3}(?:([,.'’٬\s])\d{3})(?:\1\d{3})*$/u;
const GROUPED_IN_INDIA = /^\d{1,2}(?:,\d{2})*,\d{3}$/;

/** A whole number in any language's grouping, as plain digits. Undefined when it cannot be read for certain. */
export function wholeNumber(typed: string): string | undefined {
  const text = withPlainDigits(typed.trim());
  if (!/^\d+$/.test(text) && !GROUPED.test(text) && !GROUPED_IN_INDIA.test(text)) return undefined;
  return text.replace(/\D/g, '').replace(/^0+(?=\d)/, '');
}

/**
 * An amount with at most so many decimals after a point, as a plain decimal text. Undefined when it cannot be read for certain: in
 * "1,50" the comma is somebody's decimal comma, and in "1,000" it could be one where three decimals are allowed.
 */
export function decimalNumber(typed: string, mostDecimals: number): string | undefined {
  const text = withPlainDigits(typed.trim());
  const [, whole, decimals] = /^([\d,'’\s]+)(?:\.(\d+))?$/.exec(text) ?? [];
  if (whole === undefined || (decimals?.length ?? 0) > mostDecimals) return undefined;
  if (decimals === undefined && mostDecimals > 2 && /^\d+,\d+$/.test(whole)) return undefined;
  const plain = wholeNumber(whole);
  return plain === undefined ? undefined : decimals === undefined ? plain : `${plain}.${decimals}`;
}

/** What one of so many shares is worth, to six decimals and no fewer than two; what lies behind them is dropped. */
export function valuePerShare(total: string, shares: string): string {
  const [whole = '0', decimals = ''] = total.split('.');
  const millionths = String(BigInt(whole + decimals.slice(0, 6).padEnd(6, '0')) / BigInt(shares)).padStart(7, '0');
  return `${millionths.slice(0, -6)}.${millionths.slice(-6).replace(/0{1,4}$/, '')}`;
}

/** The share capital as a decimal text, from plain numbers: the nominal value counts with six decimals, and what is less than a cent is dropped. */
export function capitalOf(shares: string, nominal: string): string {
  const [whole = '0', decimals = ''] = nominal.split('.');
  return centsText((BigInt(whole + decimals.slice(0, 6).padEnd(6, '0')) * BigInt(shares)) / 10_000n);
}
