import { collectOfflineForm } from '../cards/offline.ts';
import { exchangeForm } from './exchange.ts';
import { receive, sendMoney } from './transfers.ts';

export const screen = (): HTMLElement[] => [...sendMoney(), ...exchangeForm(), ...receive(), ...collectOfflineForm()];
