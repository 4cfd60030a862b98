// The register shows numbers as Europe writes them, takes them so, and sends them plain: 1.234,5 on the page is 1234.5 on its way.
import { capitalOf as capital } from '#company/rules/numbers.ts';
import { type AmountField, readAmount } from '#page/rules/amounts.ts';

/** A plain number: digits with an optional point. */
const PLAIN = /^(-?)(\d{1,60})(?:\.(\d+))?$/;

/** A plain number as it is shown. Anything else comes back as it was. */
export function europe(value: string | number | undefined): string {
  const text = String(value ?? '').trim();
  const [, sign, whole, decimals] = PLAIN.exec(text) ?? [];
  if (whole === undefined) return text;
  return `${sign}${whole.replace(/\B(?=(\d{3})+$)/g, '.')}${decimals === undefined ? '' : `,${decimals}`}`;
}

const TYPED: AmountField = { notation: 'comma', decimals: 30 };

/** A typed number as it is sent. What cannot be read for certain stays as it was typed, for the register to refuse. */
export function plainNumber(typed = ''): string {
  const text = typed.trim();
  const sign = text.startsWith('-') ? '-' : '';
  const plain = readAmount(text.slice(sign.length), TYPED);
  return plain === undefined ? text : sign + plain;
}

export const isPlainNumber = (text: string): boolean => PLAIN.test(text);

/** As it is shown, 0 when there is none. */
export const grouped = (value: string | undefined): string => europe(value || '0');

/** In euro, to the cent. */
export const money = (value: string | number | undefined): string => `€ ${europe(Number(value || 0).toFixed(2))}`;

/** What all shares are worth together. Nothing when one of the two is no number. */
export const capitalOf = (shares: string, nominal: string): string | undefined =>
  /^\d+$/.test(shares) && /^\d+(?:\.\d+)?$/.test(nominal) ? capital(shares, nominal) : undefined;

/** An owner's part of all shares in percent, cut to two decimals; nothing when it cannot be told. */
export function ownedPart(shares: string, all: string): string {
  if (!/^\d+$/.test(shares) || !/^\d+$/.test(all) || BigInt(all) === 0n) return '';
  const part = String((BigInt(shares) * 10_000n) / BigInt(all)).padStart(3, '0');
  return `${europe(`${part.slice(0, -2)}.${part.slice(-2)}`)} %`;
}
