import { collectOfflineForm } from '../cards/offline.ts';
import { bank } from '../page.ts';
import { exchangeForm } from './exchange.ts';
import { transfer } from './transfer.ts';
import { receive, sendMoney } from './transfers.ts';

export function screen(): HTMLElement[] {
  if (bank.back) return transfer();
  return [...(bank.demo ? sendMoney() : transfer()), ...exchangeForm(), ...receive(), ...collectOfflineForm()];
}
