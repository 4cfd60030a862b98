// The codes by which a security is known. What a check digit tells to be mistyped is refused.
import { refuse } from '../base/refusal.ts';

const CODES = {
  isin: { label: 'ISIN', form: /^[A-Z]{2}[A-Z0-9]{9}\d$/, isRight: (code: string) => luhn(lettersAsNumbers(code)) },
  cusip: { label: 'CUSIP', form: /^[A-Z0-9]{8}\d$/, isRight: isCusip },
  commonCode: { label: 'Common Code', form: /^\d{9}$/, isRight: () => true },
  wkn: { label: 'WKN', form: /^[A-Z0-9]{6}$/, isRight: () => true },
};
export type Codes = Record<keyof typeof CODES, string>;

export function readCodes(sent: Codes): Codes {
  const read = { ...sent };
  for (const [key, { label, form, isRight }] of Object.entries(CODES) as [keyof Codes, (typeof CODES)[keyof Codes]][]) {
    const code = sent[key].trim().toUpperCase();
    if (code && !(form.test(code) && isRight(code))) refuse(400, `This is no ${label}. Look at it again, digit by digit.`, { field: key });
    read[key] = code;
  }
  return read;
}

const lettersAsNumbers = (code: string): string => code.replace(/[A-Z]/g, (letter) => String(letter.charCodeAt(0) - 55));

function luhn(digits: string): boolean {
  const sum = [...digits].reverse().reduce((total, digit, place) => {
    const value = Number(digit) * (place % 2 ? 2 : 1);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return sum % 10 === 0;
}

function isCusip(code: string): boolean {
  const sum = [...code.slice(0, 8)].reduce((total, sign, place) => {
    const value = Number(lettersAsNumbers(sign)) * (place % 2 ? 2 : 1);
    return total + Math.floor(value / 10) + (value % 10);
  }, 0);
  return (10 - (sum % 10)) % 10 === Number(code[8]);
}
