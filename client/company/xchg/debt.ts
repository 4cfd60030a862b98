// Bonds and notes that the company issues. Each becomes a listing with a way of its own.

import type { ListingRecord } from '#exchange/rules/listing-records.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { companyPath } from '../actions.ts';
import { changeRegister } from '../calls.ts';
import { usualMaturity } from '../rules/futures.ts';
import { type CompanyRecord, STEP } from '../rules/records.ts';
import { frame, ofCompany, type Section, say } from '../section.ts';
import { choice, labelled, typed, valuesOf } from './form.ts';
import { issues } from './issues.ts';
import { areListingsKnown, debtOf, drawListing, listingMark, listingsTrouble, readListingsAgain, wantListings } from './listings.ts';

export function companyDebt(): Section {
  let shown!: CompanyRecord;
  const made = issues<ListingRecord>('Issue prepared');
  const { node } = frame('Bonds and notes', { sandbox: true });
  const state = h('p', { class: 'company-note' });
  const amount = h('span');
  const decimal = { inputmode: 'decimal' };
  const submit = h('button', { class: 'button', type: 'submit' }, 'Prepare the issue');
  const form = h(
    'form',
    { class: 'company-fields', 'aria-label': 'New issue', 'data-kept-form': '' },
    labelled(
      'Issue',
      choice('kind', [
        ['bond', 'Bonds'],
        ['note', 'Medium-term notes'],
      ]),
    ),
    h('label', { class: 'field' }, amount, typed('amount', { ...decimal, required: true })),
    labelled('Denomination', typed('denomination', { ...decimal, value: '1000' })),
    labelled('Coupon % *', typed('coupon', { ...decimal, required: true })),
    labelled(
      'Paid',
      choice('frequency', [
        ['1', 'Annually'],
        ['2', 'Semi-annually'],
        ['4', 'Quarterly'],
        ['12', 'Monthly'],
      ]),
    ),
    labelled('Maturity *', typed('maturity', { type: 'date', required: true, value: usualMaturity(new Date()) })),
    labelled('Issue price %', typed('price', { ...decimal, value: '100' })),
    labelled(
      'Use of proceeds',
      h('textarea', { name: 'useOfProceeds', rows: 3, maxlength: 2000, placeholder: 'The company’s project, if left empty' }),
      true,
    ),
    h('div', { class: 'company-wide company-actions' }, submit),
  );
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    setLoading(submit, true, 'Z.U.N.T writes the prospectus…');
    const issue = made.send(areListingsKnown() ? debtOf(shown.id) : undefined, formAsSent(form));
    const values = valuesOf(form);
    try {
      // The sheet names the company as it stands on the screen.
      if (!(await isWrittenSaved(shown.id))) return;
      await changeRegister(companyPath(shown, 'debt'), values, 'POST', issue.same);
      issue.made();
      toast('Issue prepared');
    } catch (failure) {
      if (mayRetry(failure)) issue.isLost();
      toast((failure as Error).message, 'error');
      sayRefusal(form, failure);
    } finally {
      setLoading(submit, false);
      readListingsAgain();
    }
  });
  const trouble = listingsTrouble();
  const list = h('div', { class: 'company-listings' });
  node.append(state, form, trouble.node, list);
  return ofCompany(node, (company) => {
    shown = company;
    const hasData = !!company.steps[STEP.data]?.done;
    say(state, hasData ? '' : 'After the company’s data.');
    form.hidden = !hasData;
    amount.textContent = `Amount (${company.data.currency ?? ''}) *`;
    if (hasData) wantListings();
    const debt = hasData ? debtOf(company.id) : [];
    made.settle(debt);
    trouble.show();
    if (!hasData) trouble.node.hidden = true;
    drawList(list, debt, { key: ({ id }) => id, mark: listingMark, draw: drawListing });
  });
}
