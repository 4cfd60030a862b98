// Where a member keeps destinations outside the bank. Keeping one connects nothing.
import { formAsSent } from '#page/forms/sent-form.ts';
import { h } from '#ui/h.ts';
import { writeOnce } from '../ask.ts';
import { KEPT } from '../parts.ts';
import { POS_CURRENCIES } from '../rules/pos-engine.ts';
import type { PosRegisterEntry } from '../rules/pos-tower.ts';
import { posChoices, posField, posFormData } from './choices.ts';
import { posEndpoint } from './ledger.ts';
import { posActionPanel, posActionRequest } from './panel.ts';

const TITLES = { bank: 'External bank account register', card: 'External card register', contract: 'Smart contract register' };
const CARD = 'Registration only. No debit mandate or payment connection is created. Never enter a full card number, PIN or CVV.';
const CONTRACT = 'Registration does not deploy or activate a smart contract or list it on Binance.';

const FIELDS = {
  bank: [posFieldOf('iban', 'IBAN', 42), posFieldOf('bic', 'BIC / SWIFT', 11)],
  card: [
    posFieldOf('token', 'Issuer / processor card token', 120),
    posFieldOf('last4', 'Card ending (last four digits only)', 4, '\\d{4}'),
  ],
  contract: [
    posFieldOf('symbol', 'Currency symbol', 12),
    posFieldOf('network', 'Network', 50),
    posFieldOf('contract', 'Contract address', 120),
  ],
};

function posFieldOf(name: string, label: string, maxlength: number, pattern?: string): () => HTMLElement {
  return () => posField(name, label, '', { required: true, maxlength, pattern });
}

type Kind = PosRegisterEntry['kind'];
const forms = new Map<Kind, HTMLElement>();

export function posRegister(kind: Kind): void {
  const { node } = posActionPanel(TITLES[kind]);
  // What was begun is there again after another service.
  const form = forms.get(kind) ?? registerForm(kind);
  forms.set(kind, form);
  form.querySelector('output')!.textContent = '';
  node.replaceChildren(form);
}

function registerForm(kind: Kind): HTMLElement {
  // It has a token.
  const isSecret = kind === 'card';
  const save = h('button', { class: 'button primary' }, 'Save registration');
  const status = h('output', { class: 'pos-output' });
  const form = h(
    'form',
    { class: 'pos-form', dataset: { form: `register ${kind}`, ...(!isSecret && { [KEPT]: '' }) } },
    posField('name', kind === 'contract' ? 'Asset name' : 'Account / card holder name', '', { required: true }),
    posChoices(
      'currency',
      'Currency',
      POS_CURRENCIES.map((currency) => [currency, currency] as const),
    ),
    ...FIELDS[kind].map((build) => build()),
    h('p', { class: 'quiet' }, kind === 'contract' ? CONTRACT : CARD),
    status,
    h('div', { class: 'actions' }, save),
  );
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    save.disabled = true;
    // Pressed once more it would be a second entry, which nobody can take out.
    const empty = formAsSent(form);
    try {
      const address = `${posEndpoint()}/register`;
      await writeOnce(address, { kind, ...posFormData(form) }, (entry) => posActionRequest(address, entry), isSecret);
      empty();
      status.textContent = 'Saved to your POS register. No funds moved.';
    } catch (failure) {
      status.textContent = (failure as Error).message;
    }
    save.disabled = false;
  });
  return form;
}
