// Exact arithmetic on decimal numbers: no amount of money or coins is ever worked out in floating point.

/** `digits` / 10^`scale`. */
interface Exact {
  digits: bigint;
  scale: number;
}

/** What a number's shortest text says, so that 0.1 is exactly one tenth; also of a decimal text. */
export function exact(value: number | string): Exact {
  const [mantissa = '', exponent = '0'] = String(value).toLowerCase().split('e');
  const [whole = '', fraction = ''] = mantissa.split('.');
  return { digits: BigInt(whole + fraction), scale: fraction.length - Number(exponent) };
}

/** The product in units of 10^-`places`, with halves rounded up. */
export function timesAt(one: Exact, other: Exact, places: number): bigint {
  const product = one.digits * other.digits;
  const drop = one.scale + other.scale - places;
  if (drop <= 0) return product * 10n ** BigInt(-drop);
  const unit = 10n ** BigInt(drop);
  return (product + unit / 2n) / unit;
}
