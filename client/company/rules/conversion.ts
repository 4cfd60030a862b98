// A share conversion: each share becomes so many, and the nominal value is divided by as many, so that the capital stays.

import { withPlainDigits } from '#page/rules/amounts.ts';

/** So many decimals a nominal value may have: a share capital is worked out with as many. */
export const NOMINAL_DECIMALS = 6;

/** How many shares one becomes; undefined when the new count is no larger multiple of the old. */
export function conversionRatio(before: bigint, after: bigint): bigint | undefined {
  return before > 0n && after > before && after % before === 0n ? after / before : undefined;
}

/** A nominal value divided exactly, as a decimal text; undefined when it would need more decimals than it may have. */
export function dividedNominal(nominal: string, ratio: bigint): string | undefined {
  const [whole = '', decimals = ''] = nominal.split('.');
  const units = BigInt(whole + decimals.padEnd(NOMINAL_DECIMALS, '0'));
  if (units % ratio !== 0n) return undefined;
  const digits = String(units / ratio).padStart(NOMINAL_DECIMALS + 1, '0');
  const fraction = digits.slice(-NOMINAL_DECIMALS).replace(/0+$/, '').padEnd(2, '0');
  return `${digits.slice(0, -NOMINAL_DECIMALS)}.${fraction}`;
}

/** What a typed count would do to the shares, for a line below the field; empty while it would do nothing. */
export function conversionPreview(
  data: { shares?: string; nominal?: string; currency?: string },
  typed: string,
  language?: string,
): string {
  const plain = withPlainDigits(typed).replace(/[,.'’٬\s]/g, '') || '0';
  const shares = data.shares || '0';
  if (!/^\d+$/.test(plain) || !/^\d+$/.test(shares)) return '';
  const ratio = conversionRatio(BigInt(shares), BigInt(plain));
  if (!ratio) return '';
  const nominal = (Number(data.nominal) / Number(ratio)).toLocaleString(language, { maximumFractionDigits: NOMINAL_DECIMALS });
  return `1 share becomes ${ratio.toLocaleString(language)} · nominal ${data.currency ?? ''} ${nominal}`;
}
