import { collectOfflineForm } from '../cards/offline.ts';
import { bank } from '../page.ts';
import { sendMoney } from './example-transfer.ts';
import { exchangeForm } from './exchange.ts';
import { receive } from './receive.ts';
import { transfer } from './transfer.ts';

export function screen(): HTMLElement[] {
  if (bank.back) return transfer();
  return [...(bank.demo ? sendMoney() : transfer()), ...exchangeForm(), ...receive(), ...collectOfflineForm()];
}
