// What a payment at the terminal is made with besides its amount.
import { h } from '#ui/h.ts';
import { render } from '../page.ts';
import { POS_CURRENCIES } from '../rules/pos-engine.ts';
import { brandPicture, posBrands } from '../rules/pos-terminal.ts';
import { posChoices, posField } from './choices.ts';
import { codeField, codeInput, sayAtCode } from './code-field.ts';
import { posLoadLedger } from './ledger.ts';
import { drawAgain, isLocked, terminal } from './terminal.ts';

const set =
  (name: 'mode' | 'brand' | 'customBrand' | 'cardPresence' | 'invoiceSource' | 'invoice') =>
  (value: string): void => {
    Object.assign(terminal.draft, { [name]: value });
  };

export function draftFields(): (HTMLElement | false)[] {
  const { draft } = terminal;
  const isOff = isLocked();
  const typed = (name: 'customBrand' | 'invoice', label: string, maxlength: number): HTMLElement =>
    posField(name, label, draft[name], {
      maxlength,
      disabled: isOff,
      dataset: { posField: name },
      oninput: ({ currentTarget }) => set(name)((currentTarget as HTMLInputElement).value),
    });
  const rail = (
    name: 'mode' | 'cardPresence' | 'invoiceSource',
    label: string,
    options: readonly (readonly [string, string])[],
  ): HTMLElement => posChoices(name, label, options, draft[name], set(name), isOff);
  const brand = (value: string): void => {
    draft.brand = value;
    drawAgain();
  };
  return [
    rail('mode', 'Processing mode', [
      ['online', 'Online'],
      ['offline', 'Offline'],
    ]),
    posChoices(
      'brand',
      'Card brand',
      posBrands.map((name) => [name, name, brandPicture(name)] as const),
      draft.brand,
      brand,
      isOff,
    ),
    draft.brand === 'Other' && typed('customBrand', 'Other card brand (if selected)', 40),
    posChoices(
      'currency',
      'Currency',
      POS_CURRENCIES.map((name) => [name, name] as const),
      draft.currency,
      chooseCurrency,
      isOff,
    ),
    rail('cardPresence', 'Card presence', [
      ['not-present', 'Card not present'],
      ['nfc', 'Card present · NFC'],
      ['nft', 'Card present · NFT'],
    ]),
    rail('invoiceSource', 'Invoice source', [
      ['manual', 'Manual entry'],
      ['checkout', 'From checkout'],
    ]),
    h('div', { class: 'pos-pair' }, typed('invoice', 'Invoice number', 64), codeField()),
  ];
}

function chooseCurrency(currency: string): void {
  Object.assign(terminal, { ledger: undefined, slip: undefined, copy: undefined, chosen: '', codeEdited: false });
  // The fields stay, so that arrow keys go on from one currency to the next.
  Object.assign(terminal.draft, { currency, authorizationReference: '' });
  codeInput()!.value = '';
  sayAtCode('');
  void posLoadLedger();
  render();
}
