// The fourth step of the company road: the fees, by bank transfer or by card.
import { plcName } from '#company/rules/new-company.ts';
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { pause } from '#page/waiting/pause.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { api, change, keep } from './api.ts';
import { loadStripe, type StripeElements } from './card-provider.ts';
import { corporate, page, render } from './page.ts';
import { act, facts, note } from './parts.ts';
import type { PaymentStart } from './rules/card-payment.ts';
import { money } from './rules/numbers.ts';

const feesNow = (): CorporateState['fees'] => (corporate() ?? page.config.company).fees;

/** What it costs to form a company, or to transform one. */
export function feeBox(kind: 'form' | 'transform', issuer = ''): HTMLElement {
  const { once, monthly } = feesNow()[kind];
  const isForming = kind === 'form';
  const name = plcName(issuer);
  return h(
    'section',
    { class: 'panel xr-fees', 'aria-label': isForming ? 'Fees for forming' : 'Fees for transforming' },
    h(
      'p',
      { class: 'lead' },
      `${isForming ? 'Form' : 'Transform your company into'} a new public tradable company ${name && `${name} `}PLC for trading at the exchange.`,
    ),
    h('p', {}, 'The stock is a new prototyping liquidity delivered to the robotic algorithmic trading unit for project financing.'),
    h(
      'p',
      { class: 'cost' },
      `Cost for ${isForming ? 'forming' : 'transform'} `,
      h('strong', {}, money(once)),
      ' and monthly cost ',
      h('strong', {}, money(monthly)),
      '.',
    ),
    h('p', {}, 'Bank account and bookkeeping, management and auditing included.'),
  );
}

const CHECKS = 6;
const BETWEEN_CHECKS = 1500;

/** Applications that this page has paid for. Until the register knows of it nobody is asked to pay again. */
const paid = new Set<string>();

/** A card that is half typed stays as long as the same is due. */
export const feesPart = (application: CompanyApplication, line: HTMLElement, path: string): HTMLElement =>
  lasting('fees', [JSON.stringify([feesNow(), corporate()?.paying, application.no]), paid.has(application.id)], () => ({
    node: drawFees(application, line, path),
  }));

function drawFees(application: CompanyApplication, line: HTMLElement, path: string): HTMLElement {
  const { set, form } = feesNow();
  const paying = corporate()?.paying;
  const due = money(Number(form.once) + Number(form.monthly));
  const card = h('div', { class: 'xr-card-field', hidden: true });
  let payment: { confirm(): Promise<void> } | undefined;

  const payButton = act(`Pay ${due}`, 'primary', line, async () => {
    await payment?.confirm();
    paid.add(application.id);
    render();
    await settle(application.id, path);
  });
  const payRow = h('div', { class: 'xr-do', hidden: true }, payButton);
  const startRow = h(
    'div',
    { class: 'xr-do' },
    act('Pay by card', 'primary', line, async () => {
      const answer = await api<PaymentStart | CorporateState>(`${path}/pay`, {});
      if (!('clientSecret' in answer)) {
        await change(async () => answer);
        return;
      }
      payment = await showCardField(card, answer);
      card.hidden = false;
      payRow.hidden = false;
      startRow.hidden = true;
    }),
  );
  return h(
    'section',
    { class: 'xr-step', 'data-road': 'fees' },
    h('h3', {}, 'Fees'),
    feeBox('form', application.data.issuer),
    h('p', {}, 'Due now, the forming fee and the first month: ', h('strong', { class: 'number' }, due)),
    !set && note('The fees are being set. You can pay them here as soon as they are.'),
    transferPart(paying?.transfer ?? null, due, application.no),
    ...(paid.has(application.id)
      ? [h('p', { class: 'xr-note', role: 'status' }, 'Paid. The register is told…')]
      : paying?.card
        ? [startRow, card, payRow]
        : []),
  );
}

const transferPart = (transfer: CorporateState['paying']['transfer'], due: string, reference: string): HTMLElement =>
  h(
    'section',
    { class: 'xr-transfer', 'aria-label': 'Bank transfer' },
    h('h4', {}, 'Pay by bank transfer'),
    transfer
      ? facts([
          ['Beneficiary', transfer.beneficiary],
          ['IBAN', transfer.iban],
          ['BIC', transfer.bic],
          ['Bank', transfer.bank],
          ['Amount', due],
          ['Reference', reference],
        ])
      : note('The bank details for the transfer are being set. They show here as soon as they are.'),
    note(
      'Once your transfer has arrived and the registration is checked, ZUNT Land accepts it: the company is formed under its register number, and its certificates and documents are issued at face value.',
    ),
  );

async function showCardField(place: HTMLElement, { publishableKey, clientSecret }: PaymentStart): Promise<{ confirm(): Promise<void> }> {
  const provider = (await loadStripe())(publishableKey);
  const elements: StripeElements = provider.elements({ clientSecret });
  const field = elements.create('payment');
  // A phone's keyboard would cover what is to be paid.
  field.on('ready', () => matchMedia('(pointer: fine)').matches && mayTakeKeyboard() && field.focus());
  field.mount(place);
  return {
    async confirm() {
      const { error } = await provider.confirmPayment({
        elements,
        redirect: 'if_required',
        confirmParams: { return_url: location.href },
      });
      if (error) throw new Error(error.message || 'The card was not accepted');
    },
  };
}

/** The register asks the provider until it has the money, or the tries are used up; it finds out later by itself then. */
async function settle(id: string, path: string): Promise<void> {
  for (let checked = 1; checked <= CHECKS; checked += 1) {
    const { applications } = await keep(() => api<CorporateState>(`${path}/pay/check`, {}));
    if (applications.find((one) => one.id === id)?.status !== 'saved') break;
    if (checked < CHECKS) await pause(BETWEEN_CHECKS);
  }
  render();
}
