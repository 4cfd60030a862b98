// What others need to send money here.
import { h } from '#ui/h.ts';
import { NO_ACCOUNT } from '../account-card.ts';
import { bank } from '../page.ts';
import type { BankAccount } from '../rules/records.ts';

export function receive(): HTMLElement[] {
  const { accounts, building = bank.building } = bank.data!;
  const details = ({ holderName, number, currency }: BankAccount): HTMLElement => {
    const facts: [string, string | HTMLElement][] = [
      ['Account holder', holderName],
      ['Account number', h('strong', { class: 'number' }, number)],
      ['Bank', `HOLVANT Bank · ${building.number} ${building.name}`],
      ['Currency', currency],
    ];
    return h(
      'dl',
      { class: 'panel bk-facts receive' },
      facts.map(([label, value]) => h('div', {}, h('dt', {}, label), h('dd', {}, value))),
    );
  };
  return [h('h2', {}, 'RECEIVE MONEY'), ...(accounts.length ? accounts.map(details) : [h('p', { class: 'quiet' }, NO_ACCOUNT)])];
}
