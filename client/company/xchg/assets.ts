// The securities and certificates that the company holds. Each valuation is read from a document, reviewed by somebody else, and posted.

import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, companyPath, decision, during, takeStep } from '../actions.ts';
import { changeRegister, companyCall, reviewCall } from '../calls.ts';
import { drawDocuments } from '../documents.ts';
import { offer } from '../offer.ts';
import { companyMoney } from '../rules/numbers.ts';
import type { AssetEvent, AssetValuation, CompanyAsset, CompanyRecord, CorporateState } from '../rules/records.ts';
import { frame, ofCompany, type Section } from '../section.ts';
import { choice, labelled, typed, valuesOf } from './form.ts';

const STAGES: Record<string, string> = {
  uploaded: 'Uploaded',
  scanned: 'Scanned',
  parsed: 'To review',
  reviewed: 'Reviewed',
  reconciled: 'Reconciled',
  posted: 'Posted',
  rejected: 'Rejected',
};
const DELIVERIES: Record<string, string> = {
  pending: 'to send',
  waiting: 'waiting: its door in the HOLVANT Gateway is shut',
  retry: 'not delivered, to send again',
  attention: 'not delivered five times: needs attention',
  delivered: 'has it',
};
const RECEIVERS = [
  ['erpnext', 'ERPNext'],
  ['portfolio', 'QUORLEN portfolio'],
  ['exchange', 'ZUNT XCHG'],
] as const;
const ABOUT =
  'Each valuation is read from one of the company’s documents and is never money. An administrator or counsel reviews it; then it is posted to the company’s securities account.';

const joined = (...parts: (string | undefined | false)[]): string => parts.filter(Boolean).join(' · ');
const money = ({ currency }: CompanyAsset, amount: string): string => `${currency} ${companyMoney(amount)}`;
const nameOf = ({ issuer, instrumentId, series }: CompanyAsset, word = ''): string => joined(issuer, instrumentId, series && word + series);
const valuationPath = (asset: CompanyAsset, { id }: AssetValuation, step: string): string =>
  `assets/${encodeURIComponent(asset.id)}/valuations/${encodeURIComponent(id)}/${step}`;

function assetCard(company: () => CompanyRecord, asset: CompanyAsset): HTMLElement {
  const { current, valuations, kindLabel } = asset;
  const post = (valuation: AssetValuation): HTMLElement =>
    action('Post', (button) => during(button, () => companyCall(companyPath(company(), valuationPath(asset, valuation, 'post')))));
  return h(
    'article',
    { class: 'company-listing' },
    h('p', {}, h('strong', {}, joined(kindLabel, nameOf(asset, 'series ')))),
    h(
      'p',
      { class: 'company-note' },
      current
        ? joined(
            `${money(asset, current.carryingValue)} at ${current.asOf}`,
            `face value ${money(asset, current.faceValue)}`,
            current.maturity && `due ${current.maturity}`,
            current.account,
          )
        : 'Not posted yet',
    ),
    current?.restrictions && h('p', { class: 'company-note company-returned' }, `Restrictions: ${current.restrictions}`),
    current?.liability &&
      h(
        'p',
        { class: 'company-note' },
        `Liability against it, kept apart: ${current.liability.creditor} · ${money(asset, current.liability.amount)}`,
      ),
    h(
      'details',
      { class: 'company-earlier', open: valuations.some(({ stage }) => stage === 'reviewed') },
      h('summary', {}, `Valuations · ${valuations.length}`),
      valuations.map((valuation) =>
        h(
          'div',
          { class: 'company-document' },
          h(
            'span',
            {},
            joined(valuation.asOf, money(asset, valuation.carryingValue), STAGES[valuation.stage] ?? valuation.stage, valuation.note),
          ),
          valuation.stage === 'reviewed' && post(valuation),
        ),
      ),
    ),
  );
}

function sentNode(company: () => CompanyRecord, { assets, assetEvents }: Pick<CompanyRecord, 'assets' | 'assetEvents'>): HTMLElement {
  const isMissing = assetEvents.some(({ deliveries }) => Object.values(deliveries).some(({ status }) => status !== 'delivered'));
  const line = ({ assetId, asOf, deliveries }: AssetEvent): HTMLElement => {
    const asset = assets.find(({ id }) => id === assetId);
    const states = RECEIVERS.map(([key, name]) => {
      const { status = 'pending', reference } = deliveries[key] ?? {};
      return `${name} ${DELIVERIES[status] ?? status}${reference ? ` (${reference})` : ''}`;
    });
    return h('li', {}, `${asset ? nameOf(asset) : 'Asset'} at ${asOf}: ${states.join(' · ')}`);
  };
  return h(
    'details',
    { class: 'company-earlier', open: isMissing },
    h('summary', {}, `Sent · ${assetEvents.length}`),
    h('ul', { class: 'company-lines' }, assetEvents.map(line)),
    isMissing && action('Send again', (button) => during(button, () => takeStep(company(), { path: 'assets/sync', body: {} }))),
  );
}

function assetForm(company: () => CompanyRecord): { node: HTMLElement; show(state: CorporateState): void } {
  const decimal = { inputmode: 'decimal' };
  const [source, kind, currency] = [choice('documentId', []), choice('kind', []), choice('currency', [])];
  for (const control of [source, kind, currency]) control.required = true;
  const submit = h('button', { class: 'button', type: 'submit' }, 'Register the valuation');
  const form = h(
    'form',
    { class: 'company-fields', 'aria-label': 'Asset or valuation', 'data-kept-form': '' },
    labelled('Read from', source),
    labelled('Kind', kind),
    labelled('ISIN or certificate number', typed('instrumentId', { required: true, maxlength: 40 })),
    labelled('Issuer', typed('issuer', { required: true, maxlength: 160 })),
    labelled('Series', typed('series', { maxlength: 40 })),
    labelled('Currency', currency),
    labelled('Face value', typed('faceValue', { ...decimal, required: true })),
    labelled('Carrying value', typed('carryingValue', { ...decimal, required: true })),
    labelled('Valuation date', typed('asOf', { type: 'date', required: true })),
    labelled('Maturity', typed('maturity', { type: 'date' })),
    labelled('Restrictions (pledge, collateral)', typed('restrictions', { maxlength: 600 })),
    labelled('Liability against it: creditor', typed('liabilityCreditor', { maxlength: 160 })),
    labelled('Liability: amount', typed('liabilityAmount', decimal)),
    h('div', { class: 'company-wide company-actions' }, submit),
  );
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const empty = formAsSent(form);
    setLoading(submit, true);
    try {
      await changeRegister(companyPath(company(), 'assets'), valuesOf(form));
      toast('Registered: an administrator or counsel reviews it');
      empty();
    } catch (failure) {
      toast((failure as Error).message, 'error');
      sayRefusal(form, failure);
    } finally {
      setLoading(submit, false);
    }
  });
  const fold = h('details', { class: 'company-earlier' }, h('summary', {}, '+ Asset or valuation'), form);
  const none = h(
    'p',
    { class: 'company-note' },
    'Upload the statement or certificate under Documents first: each valuation is read from one of them.',
  );
  return {
    node: h('div', {}, fold, none),
    show({ assetKinds, currencies }) {
      const { documents, data } = company();
      const sources = documents.filter(({ preview, supersededBy }) => preview && !supersededBy);
      fold.hidden = sources.length === 0;
      none.hidden = sources.length > 0;
      offer(
        source,
        sources.map(({ id, kindLabel, name }) => [id, joined(kindLabel, name)] as const),
      );
      offer(kind, assetKinds);
      const isFirst = currency.options.length === 0;
      offer(
        currency,
        currencies.map((code) => [code, code] as const),
      );
      const usual = [...currency.options].find(({ value }) => value === (data.currency || 'EUR'));
      if (!isFirst || !usual) return;
      // Also what the form begins with again.
      usual.defaultSelected = true;
      usual.selected = true;
    },
  };
}

export function companyAssets(): Section {
  let shown!: CompanyRecord;
  const company = (): CompanyRecord => shown;
  const { node } = frame('Assets', { sandbox: true });
  const cards = h('div', { class: 'company-listings' });
  const sent = h('div');
  const form = assetForm(company);
  node.append(h('p', { class: 'company-note' }, ABOUT), cards, sent, form.node);
  return ofCompany(node, (now, state) => {
    shown = now;
    const { assets, assetEvents } = now;
    drawList(cards, assets, { key: ({ id }) => id, mark: (asset) => JSON.stringify(asset), draw: (asset) => assetCard(company, asset) });
    drawList(sent, assetEvents.length ? [{ assets, assetEvents }] : [], {
      key: () => 'sent',
      mark: (events) => JSON.stringify(events),
      draw: (events) => sentNode(company, events),
    });
    form.show(state);
  });
}

/** For the law firm: one valuation with what it is read from, and the decision on it. */
export function valuationReview(
  company: () => CompanyRecord,
  asset: CompanyAsset,
  valuation: AssetValuation,
): { node: HTMLElement; show(): void } {
  const { faceValue, carryingValue, asOf, maturity, restrictions, liability, documentId } = valuation;
  const source = h('div');
  const note = h('input', { class: 'input', maxlength: 600, placeholder: 'Why not', 'aria-label': 'Why not', autocomplete: 'off' });
  const decide = (button: HTMLButtonElement, body: { approve: boolean; note?: string }): Promise<unknown> =>
    during(button, () =>
      reviewCall(companyPath(company(), valuationPath(asset, valuation, 'review')), body, note, body.approve ? 'Approved' : 'Rejected'),
    );
  const reject = action('Reject', (button) => {
    if (note.value.trim()) return decide(button, { approve: false, note: note.value });
    toast('Say why it is rejected', 'error');
    return note.focus();
  });
  reject.className = 'text-button';
  const words = joined(
    asset.kindLabel,
    nameOf(asset, 'series '),
    `face value ${money(asset, faceValue)}`,
    `carrying value ${money(asset, carryingValue)} at ${asOf}`,
    maturity ? `due ${maturity}` : 'no maturity',
    restrictions ? `restrictions: ${restrictions}` : 'no restrictions',
    liability ? `liability: ${liability.creditor} · ${money(asset, liability.amount)}` : 'no liability',
  );
  const node = h(
    'div',
    { class: 'company-part' },
    h('p', {}, words),
    source,
    decision(
      `${nameOf(asset)} at ${asOf}`,
      action('Approve', (button) => decide(button, { approve: true })),
      note,
      reject,
    ),
  );
  return {
    node,
    show() {
      const document = company().documents.find(({ id }) => id === documentId);
      drawDocuments(source, company(), document ? [{ document, key: `${valuation.id}:source` }] : []);
    },
  };
}
