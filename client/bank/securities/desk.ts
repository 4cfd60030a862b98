// For the bank's staff: members' order tickets, the definition of securities, and what the house keeps in custody.
import { h } from '#ui/h.ts';
import { CLASSES, codes } from '../rules/securities.ts';
import type { Screen } from '../screens.ts';
import { row, table } from '../table.ts';
import { custody } from './custody.ts';
import { definition } from './definition.ts';
import { house, keepFresh, loadPortfolio, whyNot } from './exchange.ts';
import { notLoaded } from './not-loaded.ts';
import { brokerDesk } from './tickets.ts';
import './securities.css';

const classLabel = (key: string): string => CLASSES.find((one) => one.key === key)?.label ?? '';

export const screen: Screen = () => {
  const heading = h('h2', {}, 'ASSET DEFINITION');
  if (!house) {
    if (whyNot) return [heading, notLoaded()];
    void loadPortfolio();
    return [heading, h('p', { class: 'state', role: 'status' }, 'Loading…')];
  }
  keepFresh();
  return [
    heading,
    ...brokerDesk(house.tickets),
    definition(),
    h('h2', {}, 'BOOKED SECURITIES'),
    table(
      ['Symbol', 'Name', 'Class', 'Codes', 'Status', 'Price', 'Units', 'Holders'],
      house.instruments.map((one) =>
        row([
          one.symbol,
          one.shortName || one.name,
          classLabel(one.assetClass),
          codes(one),
          one.status,
          one.last || one.refPrice,
          one.units,
          String(one.holders),
        ]),
      ),
      'No security booked yet.',
    ),
    ...custody(house),
  ];
};
