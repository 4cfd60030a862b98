// The company's account at the exchange, opened once with its terms accepted.
import { formatDate } from '#page/drawing/format.ts';
import { toast } from '#page/drawing/toast.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, companyPath, during } from '../actions.ts';
import { companyCall } from '../calls.ts';
import { companyMoney, companyNumber } from '../rules/numbers.ts';
import { type CompanyRecord, type CompanyXchgAccount, STEP } from '../rules/records.ts';
import { frame, ofCompany, type Section, say } from '../section.ts';

const COMPANY_RECONCILED: Record<string, string> = {
  'not booked': 'Not in the books yet',
  matches: 'The books hold the register’s capital',
  differs: 'The books differ from the register',
};
const ABOUT =
  'One account for the company: its securities account on ZUNT XCHG, a QUORLEN bank account (logical until the bank activates it) and its company in ERPNext. In the sandbox: no money moves and nothing leaves the HOLVANT Gateway.';

const joined = (...parts: (string | undefined)[]): string => parts.filter(Boolean).join(' · ');

function accountFacts({
  entity,
  contract,
  operators,
  bank,
  portfolio,
  erp,
  reconciliation,
}: CompanyXchgAccount): [label: string, value: string][] {
  const { stock } = portfolio;
  const amount = (value: string, currency = bank.currency): string => `${currency} ${companyMoney(value)}`;
  return [
    ['Company', joined(entity.issuer, entity.legalForm)],
    ['Register', joined(entity.registerAuthority, entity.companyNumber, entity.domicile)],
    ['LEI', entity.lei],
    ['Terms', `${contract.terms} · accepted ${formatDate(contract.acceptedAt)}`],
    ['Operators', operators.map(({ name, role }) => `${name} · ${role}`).join(', ')],
    ['Bank account', `Logical · ${bank.currency} · pending the bank’s activation: no number, no money`],
    ['Securities account', portfolio.account ? `${portfolio.account} · securities, not money` : 'Not opened yet'],
    [
      'Own shares, as issued',
      stock
        ? joined(
            `${companyNumber(stock.shares)} ${stock.kind} × ${amount(stock.nominal, stock.currency)} = ${amount(stock.capital, stock.currency)}`,
            stock.isin,
          )
        : 'Not recorded yet',
    ],
    ['ERPNext', erp.status === 'simulated' ? `Simulator · company ${erp.reference}` : 'Waiting: its door in the HOLVANT Gateway is shut'],
    [
      'Books',
      reconciliation
        ? `${COMPANY_RECONCILED[reconciliation.state]} · books ${amount(reconciliation.books)} · register ${amount(reconciliation.register)}`
        : 'Not checked yet',
    ],
  ];
}

export function companyAccount(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('ZUNT XCHG account', { sandbox: true });
  const state = h('p', { class: 'company-note' });
  const accept = h('input', { type: 'checkbox' });
  /** It records the company's name, register and shares as they are now. */
  const look = async (body: object): Promise<unknown> =>
    (await isWrittenSaved(shown.id)) && companyCall(companyPath(shown, 'account'), body, 'POST', JSON.stringify([body, shown.updatedAt]));
  const open = action('Open the account', (button) => {
    if (!accept.checked) return toast('Accept the account terms first', 'error');
    return during(button, async () => {
      if (await look({ accept: true })) toast('Account opened');
    });
  });
  const form = h(
    'div',
    { class: 'company-part' },
    h('p', { class: 'company-note' }, ABOUT),
    h('label', { class: 'tick' }, accept, 'I accept the ZUNT XCHG company account terms for the company'),
    h('div', { class: 'company-actions' }, open),
  );
  const facts = h('dl', { class: 'company-facts' });
  const [changed, issue, before] = [
    h('p', { class: 'company-note company-returned' }),
    h('p', { class: 'company-note company-returned' }),
    h('p', { class: 'company-note' }),
  ];
  const again = action('Check again', (button) => during(button, () => look({})));
  const opened = h('div', { class: 'company-part' }, facts, changed, issue, before, h('div', { class: 'company-actions' }, again));
  node.append(state, form, opened);

  return ofCompany(node, (company) => {
    shown = company;
    const { account, steps } = company;
    const hasData = !!steps[STEP.data]?.done;
    node.classList.toggle('is-done', !!account);
    say(state, account || hasData ? '' : 'After the company’s data.');
    form.hidden = !!account || !hasData;
    opened.hidden = !account;
    if (!account) return;
    drawList(facts, accountFacts(account), {
      key: ([label]) => label,
      mark: ([, value]) => value,
      draw: ([label, value]) => h('div', {}, h('dt', {}, label), h('dd', {}, value || '—')),
    });
    const { stock, history } = account.portfolio;
    const earlier = history.at(-1);
    say(
      changed,
      account.changed.length ? `The register says otherwise now than when the account opened: ${account.changed.join(', ')}` : '',
    );
    say(
      issue,
      account.issueChanged.length
        ? `The register’s shares changed since they were recorded: ${account.issueChanged.join(', ')}. Check again records them as they now are.`
        : '',
    );
    say(
      before,
      earlier
        ? `Recorded before: ${companyNumber(earlier.shares)} × ${earlier.currency} ${companyMoney(earlier.nominal)} until ${formatDate(stock?.recordedAt ?? '')}`
        : '',
    );
  });
}
