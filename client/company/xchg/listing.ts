// The company's own shares on the exchange: prepared once every step is done, and then followed here until they trade.
import { toast } from '#page/drawing/toast.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, companyPath, during } from '../actions.ts';
import { companyCall } from '../calls.ts';
import { companyNumber } from '../rules/numbers.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { frame, ofCompany, type Section, say } from '../section.ts';
import { drawListing, listingMark, listingOf, listingsTrouble, readListingsAgain, wantListing } from './listings.ts';

export function companyExchange(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('ZUNT XCHG', { sandbox: true });
  const state = h('p', { class: 'company-note' });
  const price = h('input', { class: 'input', inputmode: 'decimal', 'aria-label': 'Issue price per share', autocomplete: 'off' });
  const prepare = action('Prepare the listing', (button) =>
    during(button, async () => {
      const prepared = await companyCall(companyPath(shown, 'listing'), { refPrice: price.value.trim() });
      if (!prepared) return;
      toast('Listing prepared');
      readListingsAgain();
    }),
  );
  const form = h('div', { class: 'company-ask' }, price, prepare);
  const trouble = listingsTrouble();
  const listing = h('div');
  node.append(state, form, trouble.node, listing);
  return ofCompany(node, (company) => {
    shown = company;
    const { ready, symbol, data, listing: prepared } = company;
    form.hidden = !ready || !!prepared;
    price.placeholder = `Issue price per share (${data.currency ?? ''})`;
    if (prepared) wantListing(prepared.id);
    const record = prepared && listingOf(prepared.id);
    const isFailed = trouble.show();
    trouble.node.hidden = !prepared || !!record || !isFailed;
    drawList(listing, record ? [record] : [], { key: ({ id }) => id, mark: listingMark, draw: drawListing });
    say(
      state,
      !ready && !prepared
        ? 'After every step above.'
        : !prepared
          ? `${symbol} · ${companyNumber(data.shares)} shares`
          : record || isFailed
            ? ''
            : '…',
    );
  });
}
