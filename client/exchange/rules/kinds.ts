// The kinds of securities, and which of them the bank trades for its customers.
import type { MarketPageConfig } from './records.ts';

const BANK_KINDS = new Set(['bond', 'note', 'cd', 'share', 'fund']);
const TOKEN_KINDS = new Set(['asset', 'commodity', 'token']);

/** Bought and sold in the bank's trading window alone. */
export const bankKind = ({ banking }: Pick<MarketPageConfig, 'banking'>, kind: string): boolean => banking === true && BANK_KINDS.has(kind);

/** What the filters of the list go by. */
export function kindGroup({ debtKinds }: Pick<MarketPageConfig, 'debtKinds'>, kind: string): string {
  if (debtKinds.includes(kind)) return 'debt';
  return TOKEN_KINDS.has(kind) ? 'token' : kind;
}
