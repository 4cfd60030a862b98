import { typedDecimal } from '#exchange/rules/decimal.ts';
import { wantedAmount } from '#page/rules/amounts.ts';
import { refuse } from '../base/refusal.ts';

interface Typed {
  /** The most places behind the point. */
  places: number;
  /** What to say when it cannot be read. */
  wanted: string;
  /** Where it was typed. */
  field: string;
  status?: 400 | 422;
}

/** A price or quantity that somebody typed, refused at its field when it cannot be read for certain. */
export const typedFigure = (typed: string, { places, wanted, field, status = 400 }: Typed): bigint =>
  typedDecimal(typed, places) ?? refuse(status, wantedAmount(wanted, typed, { notation: 'point', decimals: places }), { field });
