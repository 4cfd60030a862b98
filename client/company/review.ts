// For the law firm's people: the companies that wait for them, each with the next act.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, companyPath, decision, during, full, takeStep } from './actions.ts';
import { companyCall, reviewCall } from './calls.ts';
import { drawDocuments } from './documents.ts';
import { type CompanyRecord, FILING, RESOLUTION } from './rules/records.ts';
import { codesCall, hasCodes, papersAt } from './rules/steps.ts';
import { frame, type Section, say } from './section.ts';
import { companyCodeInputs, showCodes } from './way.ts';
import { valuationReview } from './xchg/assets.ts';

const updates = new WeakMap<HTMLElement, (company: CompanyRecord) => void>();

function waitingCompany(first: CompanyRecord): HTMLElement {
  let shown = first;
  const name = h('strong');
  const owner = h('span', { class: 'company-note' });
  const proofs = h('div');
  const state = h('p', { class: 'company-note' });

  const note = h('input', {
    class: 'input',
    maxlength: 600,
    placeholder: 'What is wrong',
    'aria-label': 'What is wrong',
    autocomplete: 'off',
  });
  const received = action('Received', (button) =>
    during(button, () => companyCall(companyPath(shown, 'lawfirm/received'), { seen: shown.updatedAt })),
  );
  const sendBack = action('Send back', (button) =>
    during(button, () =>
      reviewCall(companyPath(shown, 'lawfirm/returned'), { note: note.value, seen: shown.updatedAt }, note, 'Sent back'),
    ),
  );
  sendBack.className = 'text-button';
  const papers = decision(`Papers of ${first.no}`, received, note, sendBack);

  const inputs = companyCodeInputs();
  const save = action('Save', (button) => during(button, () => takeStep(shown, codesCall(inputs))));
  const codes = h('div', { class: 'company-codes' }, inputs, save);

  const valuations = h('div');
  const shownValuations = new Map<string, ReturnType<typeof valuationReview>>();
  const node = h(
    'div',
    { class: 'company-review' },
    h('div', { class: 'company-review-head' }, name, owner),
    proofs,
    state,
    papers,
    codes,
    valuations,
  );
  updates.set(node, (company) => {
    shown = company;
    const { symbol, data, no, lawfirm, isin, cusip, documents } = company;
    say(name, [symbol, data.issuer, no].filter(Boolean).join(' · '));
    say(owner, company.owner ?? '');
    drawDocuments(
      proofs,
      company,
      documents
        .filter(({ kind, supersededBy }) => (kind === FILING || kind === RESOLUTION) && !supersededBy)
        .map((document) => ({ document })),
    );
    const isSent = papersAt(company) === 'way';
    const wantsCodes = !isSent && !!company.codes.appliedAt && !hasCodes(company);
    papers.hidden = !isSent;
    codes.hidden = !wantsCodes;
    showCodes(inputs, company);
    if (isSent) say(state, ['Sent', full(lawfirm.sentAt), lawfirm.reference && `· ${lawfirm.reference}`].filter(Boolean).join(' '));
    else if (wantsCodes) say(state, `ISIN or CUSIP applied for ${full(company.codes.appliedAt)}`);
    else if (isin || cusip) say(state, [symbol, isin, cusip].filter(Boolean).join(' · '));
    else say(state, lawfirm.receivedAt ? `Received ${full(lawfirm.receivedAt)}` : '');
    const waiting = company.assets.flatMap((asset) =>
      asset.valuations.filter(({ stage }) => stage === 'parsed').map((valuation) => ({ asset, valuation })),
    );
    drawList(valuations, waiting, {
      key: ({ valuation }) => valuation.id,
      mark: () => '',
      draw({ asset, valuation }) {
        const row = valuationReview(() => shown, asset, valuation);
        shownValuations.set(valuation.id, row);
        return row.node;
      },
    });
    for (const { valuation } of waiting) shownValuations.get(valuation.id)!.show();
  });
  return node;
}

export function companyReview(): Section {
  const { node } = frame('For the law firm');
  const list = h('div', { class: 'company-reviews' });
  node.append(list);
  return {
    node,
    show({ state: { review } }) {
      drawList(list, review, {
        key: ({ id }) => id,
        mark: () => '',
        draw: (company) => waitingCompany(company),
      });
      // Rows stay, with what is typed in them, and look at what changed.
      review.forEach((company, place) => void updates.get(list.children[place] as HTMLElement)!(company));
    },
  };
}
