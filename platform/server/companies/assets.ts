// The securities and certificates that a company holds. Each valuation is read from one of its documents, approved by somebody who is not
// its owner, and then posted to its securities account.
import { randomUUID } from 'node:crypto';
import type { AssetEvent, AssetFigures, AssetValuation, CompanyAsset } from '#company/rules/records.ts';
import { MONEY, readAmount, wantedAmount } from '#page/rules/amounts.ts';
import type { Database } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { isDay } from '../base/requests/is-day.ts';
import { CURRENCIES } from './data-form.ts';
import { documentsOf } from './documents.ts';
import { type Company, changeCompany, type Kept } from './store.ts';

export const ASSET_KINDS: [key: string, label: string][] = [
  ['share', 'Shares'],
  ['bond', 'Bond'],
  ['note', 'Medium-term note'],
  ['deposit', 'Certificate of deposit'],
  ['fund', 'Fund units'],
  ['certificate', 'Certificate'],
];
const RECEIVERS: [key: string, reference: string][] = [
  ['erpnext', 'ERP'],
  ['portfolio', 'QP'],
  ['exchange', 'XCHG'],
];

/** What a valuation that waits for its review looks like. */
export const awaitsReview = ({ assets }: Kept): boolean =>
  assets.some(({ valuations }) => valuations.some(({ stage }) => stage === 'parsed'));

interface TypedValuation {
  documentId: string;
  kind: string;
  instrumentId: string;
  issuer: string;
  series: string;
  currency: string;
  faceValue: string;
  carryingValue: string;
  asOf: string;
  maturity: string;
  restrictions: string;
  liabilityCreditor: string;
  liabilityAmount: string;
}

const amount = (typed: string, field: string): string =>
  readAmount(typed, MONEY) ?? refuse(400, wantedAmount('Enter an amount such as 1200.00', typed, MONEY), { field });
const dayIn = (typed: string, field: string): string => (isDay(typed) ? typed : refuse(400, 'Choose a day', { field }));

/** One that the company holds already gets a further valuation. */
export function registerValuation(database: Database, { id, kept }: Company, typed: TypedValuation): void {
  const source = documentsOf(database, id).find((document) => document.id === typed.documentId);
  if (!source?.preview || source.supersededBy) refuse(400, 'Choose the document that it is read from', { field: 'documentId' });
  const [, kindLabel] = ASSET_KINDS.find(([key]) => key === typed.kind) ?? refuse(400, 'Choose a kind', { field: 'kind' });
  if (!CURRENCIES.includes(typed.currency)) refuse(400, 'Choose a currency', { field: 'currency' });
  const [instrumentId, issuer, series] = [typed.instrumentId.trim(), typed.issuer.trim(), typed.series.trim()];
  if (!instrumentId) refuse(400, 'Enter the ISIN or certificate number', { field: 'instrumentId' });
  if (!issuer) refuse(400, 'Enter the issuer', { field: 'issuer' });
  const creditor = typed.liabilityCreditor.trim();
  if (!creditor !== !typed.liabilityAmount.trim())
    refuse(400, 'A liability has a creditor and an amount', { field: creditor ? 'liabilityAmount' : 'liabilityCreditor' });
  const valuation: AssetValuation = {
    id: randomUUID(),
    documentId: source!.id,
    // Its figures were typed beside the document; now somebody else looks at both.
    stage: 'parsed',
    faceValue: amount(typed.faceValue, 'faceValue'),
    carryingValue: amount(typed.carryingValue, 'carryingValue'),
    asOf: dayIn(typed.asOf, 'asOf'),
    ...(typed.maturity && { maturity: dayIn(typed.maturity, 'maturity') }),
    ...(typed.restrictions.trim() && { restrictions: typed.restrictions.trim() }),
    ...(creditor && { liability: { creditor, amount: amount(typed.liabilityAmount, 'liabilityAmount') } }),
  };
  const isSame = (asset: CompanyAsset): boolean =>
    asset.kindLabel === kindLabel &&
    asset.instrumentId.toUpperCase() === instrumentId.toUpperCase() &&
    (asset.series ?? '') === series &&
    asset.currency === typed.currency;
  const held = kept.assets.find(isSame);
  const assets = held
    ? kept.assets.map((asset) => (asset === held ? { ...asset, valuations: [...asset.valuations, valuation] } : asset))
    : [
        ...kept.assets,
        { id: randomUUID(), kindLabel, issuer, instrumentId, ...(series && { series }), currency: typed.currency, valuations: [valuation] },
      ];
  changeCompany(database, id, { assets });
}

/** Changes one valuation that stands at a stage; at another one it was decided by somebody else already. */
function move(
  kept: Kept,
  { asset: assetId, valuation: valuationId }: Place,
  stage: string,
  change: (found: AssetValuation) => AssetValuation,
): CompanyAsset[] {
  const found = kept.assets.find(({ id }) => id === assetId)?.valuations.find(({ id }) => id === valuationId);
  if (!found) refuse(404, 'This valuation is not there.');
  if (found!.stage !== stage) refuse(409, 'This valuation was decided meanwhile.');
  return kept.assets.map((asset) =>
    asset.id === assetId ? { ...asset, valuations: asset.valuations.map((one) => (one === found ? change(one) : one)) } : asset,
  );
}
interface Place {
  asset: string;
  valuation: string;
}

export function reviewValuation(
  database: Database,
  { id, kept }: Company,
  place: Place,
  { approve, note }: { approve: boolean; note: string },
): void {
  if (!approve && !note.trim()) refuse(400, 'Say why it is rejected', { field: 'note' });
  const decided = approve ? { stage: 'reviewed' } : { stage: 'rejected', note: note.trim() };
  changeCompany(database, id, { assets: move(kept, place, 'parsed', (valuation) => ({ ...valuation, ...decided })) });
}

const delivered = (event: AssetEvent, number: number): AssetEvent => ({
  ...event,
  deliveries: Object.fromEntries(
    RECEIVERS.map(([key, name]) => {
      const before = event.deliveries[key];
      return [
        key,
        before?.status === 'delivered' ? before : { status: 'delivered', reference: `${name}-${String(number).padStart(5, '0')}` },
      ];
    }),
  ),
});

export function postValuation(database: Database, { id, kept, no }: Company, place: Place): void {
  const account = kept.account?.portfolio.account ?? refuse(409, 'Open the company’s ZUNT XCHG account first');
  const assets = move(kept, place, 'reviewed', (valuation) => ({ ...valuation, stage: 'posted' })).map((asset) => {
    if (asset.id !== place.asset) return asset;
    const { faceValue, carryingValue, asOf, maturity, restrictions, liability } = asset.valuations.find(
      (one) => one.id === place.valuation,
    )!;
    const figures: AssetFigures = { faceValue, carryingValue, asOf, maturity, restrictions, liability };
    return { ...asset, current: { ...figures, account } };
  });
  const { asOf } = assets.find((asset) => asset.id === place.asset)!.current!;
  const event = delivered({ assetId: place.asset, asOf, deliveries: {} }, no * 100 + kept.assetEvents.length);
  changeCompany(database, id, { assets, assetEvents: [...kept.assetEvents, event] });
}

/** Sends every posting again that somebody does not have yet. */
export const sendPostings = (database: Database, { id, kept, no }: Company): void =>
  changeCompany(database, id, { assetEvents: kept.assetEvents.map((event, place) => delivered(event, no * 100 + place)) });
