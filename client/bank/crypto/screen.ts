import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank } from '../page.ts';
import type { Screen } from '../screens.ts';
import { portfolio } from '../securities/screen.ts';
import { dashboard } from './dashboard.ts';
import { cxError, cxLoad, cxState } from './wallet.ts';
import '../securities/securities.css';
import './crypto.css';

export const screen: Screen = () => {
  if (bank.demo) return portfolio('DIGITAL_ASSET');
  if (!cxState) {
    if (!cxError) void cxLoad();
    return [
      h('h2', {}, 'ACCOUNT WALLET'),
      h(
        'div',
        { class: 'state' },
        h('p', { role: 'status' }, cxError || 'Loading your account…'),
        cxError && h('button', { class: 'button', type: 'button', onclick: () => void cxLoad() }, 'Retry account loading'),
      ),
    ];
  }
  // It lives as long as its tile is shown: new answers change only what they tell of.
  return [lasting('crypto dashboard', [], dashboard, cxState)];
};
