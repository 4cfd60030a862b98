// Contracts on commodities that the company defines. Counsel looks at each; once it trades, its months are settled and expire.

import { setLoading } from '#page/drawing/set-loading.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { isWrittenSaved, saveFirst, saveInTurn } from '#page/forms/written-first.ts';
import { services } from '#page/services.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, during } from '../actions.ts';
import { companyCache } from '../cache.ts';
import { type CompanyFutures, deliveryMonths, FUTURE_STATUS, type FuturesContract, type FuturesSeries } from '../rules/futures.ts';
import { companyMoney } from '../rules/numbers.ts';
import { type CompanyRecord, STEP } from '../rules/records.ts';
import { frame, ofCompany, redrawPanel, type Section, say } from '../section.ts';
import { choice, labelled, typed, valuesOf } from './form.ts';
import { issues } from './issues.ts';

const CONTRACTS = '/marketplace/api/xchg/futures/contracts';
const futures = companyCache<CompanyFutures>('/futures', { basisOf: () => '' });
const isOpen = ({ status }: FuturesContract): boolean => status === 'draft' || status === 'returned';

type Definitions = ReturnType<typeof issues<FuturesContract>>;

export function companyFuturesSection(): Section {
  let shown!: CompanyRecord;
  let changing = '';
  const definitions: Definitions = issues('Contract defined');
  const { node } = frame('Commodity futures', { sandbox: true });
  const state = h('p', { class: 'company-note' });
  const again = action('Try again', () => futures.read(shown));
  const place = h('div');
  const contracts = h('div', { class: 'company-listings' });
  node.append(state, again, place, contracts);
  const change = (id: string): void => {
    changing = id;
    redrawPanel();
    // The form stands above all contracts, mostly out of sight.
    if (id) place.querySelector<HTMLElement>('[name="commodity"]')?.focus();
  };
  /** What is written in one stays while another one is shown. */
  const forms = new Map<string, ContractForm & { of: string }>();

  return ofCompany(node, (company) => {
    shown = company;
    const hasData = !!company.steps[STEP.data]?.done;
    const { answer, error } = hasData ? futures.of(company) : {};
    again.hidden = !error;
    state.classList.toggle('company-returned', !!error);
    definitions.settle(answer?.contracts ?? []);
    say(state, !hasData ? 'After the company’s data.' : (error ?? (answer ? '' : '…')));
    const found = answer?.contracts.find((contract) => contract.id === changing && isOpen(contract));
    // One form for each thing that is written: what stands in it lives as long as that.
    drawList(place, answer ? [{ contract: found, units: answer.units }] : [], {
      key: ({ contract }) => contract?.id ?? 'new',
      mark: () => company.data.currency ?? '',
      draw({ contract, units }) {
        const key = `${contract?.id ?? ''} ${company.data.currency}`;
        const end = (): void => {
          forms.delete(key);
          // Somebody may have gone on to another contract meanwhile.
          if (changing === contract?.id) change('');
        };
        const of = JSON.stringify(contract) ?? '';
        const kept = forms.get(key);
        // One in which nobody has written shows the contract as it is by now.
        const isKept = kept && (kept.of === of || kept.written() !== kept.begun);
        const form = isKept ? kept : { of, ...contractForm(() => shown, units, contract, end, definitions) };
        forms.set(key, form);
        return form.node;
      },
    });
    drawList(contracts, answer?.contracts ?? [], {
      key: ({ id }) => id,
      mark: (contract) => JSON.stringify(contract),
      draw: (contract) => contractNode(() => shown, contract, change),
    });
  });
}

interface ContractForm {
  node: HTMLElement;
  /** What stands in it, and what it began with. */
  written(): string;
  begun: string;
}

function contractForm(
  company: () => CompanyRecord,
  units: readonly string[],
  contract: FuturesContract | undefined,
  end: () => void,
  definitions: Definitions,
): ContractForm {
  const currency = company().data.currency ?? '';
  const value = (key: keyof FuturesContract, usual = ''): { value: string } => ({ value: contract ? String(contract[key] ?? '') : usual });
  const { months, ticked } = deliveryMonths(new Date(), contract);
  const submit = h('button', { class: 'button', type: 'submit' }, contract ? `Save ${contract.root}` : 'Define the contract');
  const form = h(
    'form',
    { class: 'company-fields', 'aria-label': contract ? `Change ${contract.root}` : 'New contract', 'data-kept-form': '' },
    labelled('Commodity *', typed('commodity', { maxlength: 60, required: true, placeholder: 'Copper cathode', ...value('commodity') })),
    labelled(
      'Unit',
      choice(
        'unit',
        units.map((unit) => [unit, unit] as const),
        contract?.unit ?? 't',
      ),
    ),
    labelled('Lot (units) *', typed('size', { inputmode: 'numeric', required: true, ...value('size', '25') })),
    labelled(`Price step (${currency})`, typed('tick', { inputmode: 'decimal', ...value('tick', '0.50') })),
    labelled(`Reference price (${currency}) *`, typed('reference', { inputmode: 'decimal', required: true, ...value('reference') })),
    labelled('Initial margin %', typed('margin', { inputmode: 'decimal', ...value('margin', '10') })),
    labelled(
      'Settlement',
      choice(
        'settlement',
        [
          ['physical', 'Physical delivery'],
          ['cash', 'Cash'],
        ],
        contract?.settlement,
      ),
    ),
    labelled('Place of delivery', typed('location', { maxlength: 120, ...value('location') })),
    labelled('Quality', typed('quality', { maxlength: 300, ...value('quality') }), true),
    h(
      'fieldset',
      { class: 'company-months company-wide' },
      h('legend', {}, 'Delivery months'),
      months.map((month) =>
        h('label', { class: 'tick' }, h('input', { type: 'checkbox', value: month, checked: ticked.includes(month) }), month),
      ),
    ),
    h(
      'div',
      { class: 'company-wide company-actions' },
      submit,
      contract && h('button', { class: 'text-button', type: 'button', onclick: close }, 'Cancel'),
    ),
  );
  const chosen = (): string[] => Array.from(form.querySelectorAll<HTMLInputElement>('[type="checkbox"]:checked'), (box) => box.value);
  const written = (): string => JSON.stringify([valuesOf(form), chosen()]);
  const begun = written();
  /** Nothing of it is kept for the next change. */
  function close(): void {
    form.reset();
    end();
  }

  async function define(body: object): Promise<boolean> {
    const { contracts } = futures.of(company()).answer ?? {};
    const { commodity } = valuesOf(form);
    const { same, made, isLost } = definitions.send(contracts, formAsSent(form), (one) => one.commodity === commodity);
    // Its sheet names the company as it stands on the screen.
    return (
      (await isWrittenSaved(company().id)) && futures.call(company(), '', body, 'Contract defined', { same, isLost, taken: made, form })
    );
  }
  async function change({ id, root }: FuturesContract, body: object): Promise<boolean> {
    const sent = written();
    const address = `${CONTRACTS}/${encodeURIComponent(id)}`;
    const isSaved = await futures.call(company(), '', body, `${root} changed`, { method: 'PUT', address, form });
    if (isSaved && written() === sent) close();
    return isSaved;
  }
  async function send(): Promise<boolean> {
    const body = { ...valuesOf(form), months: chosen() };
    setLoading(submit, true);
    const isSaved = await (contract ? change(contract, body) : define(body));
    setLoading(submit, false);
    return isSaved;
  }
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    void (contract ? saveInTurn(contract.id, send) : send());
  });
  if (contract) saveFirst(contract.id, async () => !form.isConnected || written() === begun || (form.reportValidity() && send()));
  return { node: form, written, begun };
}

function contractNode(company: () => CompanyRecord, contract: FuturesContract, change: (id: string) => void): HTMLElement {
  const { id, root, commodity, size, unit, status, note, series } = contract;
  const send = (label: string, path: string, body: object, done: string): HTMLElement =>
    action(label, (button) =>
      during(button, async () => {
        const address = `${CONTRACTS}/${encodeURIComponent(id)}/${path}`;
        return (await isWrittenSaved(id)) && futures.call(company(), '', body, done, { address });
      }),
    );
  const today = new Date().toISOString().slice(0, 10);
  const close = ({ symbol, month, lastDay }: FuturesSeries): HTMLElement =>
    today <= lastDay
      ? send(`Settle ${symbol}`, 'settle', { month }, `${symbol} settled`)
      : send(`Expire ${symbol}`, 'expire', { month }, `${symbol} expired`);
  const row = (one: FuturesSeries): HTMLElement =>
    h(
      'tr',
      {},
      h('th', { scope: 'row' }, `${one.symbol} · ${one.month}${one.status === 'expired' ? ' · expired' : ''}`),
      h('td', { class: 'amount' }, companyMoney(one.finalSettle ?? one.settle)),
      h('td', { class: 'amount' }, one.last ? companyMoney(one.last) : ''),
      h('td', { class: 'amount' }, one.interest === undefined ? '' : String(one.interest)),
    );
  return h(
    'article',
    { class: 'company-listing' },
    h('p', {}, h('strong', {}, root), ` ${commodity} · ${size} ${unit} a lot · ${FUTURE_STATUS[status] ?? status}`),
    status === 'returned' && note && h('p', { class: 'company-note company-returned' }, note),
    h(
      'div',
      { class: 'company-scroll' },
      h(
        'table',
        { class: 'table company-table' },
        h(
          'thead',
          {},
          h(
            'tr',
            {},
            ['Month', 'Settlement', 'Last', 'Open interest'].map((label, place) =>
              h('th', { scope: 'col', class: place ? 'amount' : undefined }, label),
            ),
          ),
        ),
        h('tbody', {}, series.map(row)),
      ),
    ),
    h(
      'div',
      { class: 'company-actions' },
      isOpen(contract) && [action('Change', () => change(id)), send('Send to counsel', 'submit', {}, 'With counsel in Tower 02')],
      status === 'live' && [
        ...series.filter((one) => one.status === 'open').map(close),
        h(
          'button',
          { class: 'text-button', type: 'button', onclick: () => services.shell?.openExchangeTool('futures') },
          'ZUNT XCHG Futures',
        ),
      ],
    ),
  );
}
