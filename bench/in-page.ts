// Measured inside a page: each place where work grows, beside the plain way of doing the same.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { elevenTiles } from './call-tiles.ts';
import { chats } from './chats.ts';
import { contacts } from './contacts.ts';
import { folders } from './folders.ts';
import { mailList } from './mail-list.ts';
import { tenthPanel } from './panels.ts';
import { priceChart } from './price-chart.ts';
import { sanitiser } from './sanitiser.ts';
import { speech } from './speech.ts';
import { type Comparison, middleOf } from './timing.ts';
import { tradingScreen } from './trading-screen.ts';

interface Row {
  id: string;
  title: string;
  detail: string;
}

const drawRow = (row: Row): HTMLElement =>
  h('button', { class: 'row', type: 'button' }, h('span', { class: 'title' }, row.title), h('span', { class: 'detail' }, row.detail));

/** One new row on top of a long list, laid out and all. */
function keptList(): Comparison {
  const rows: Row[] = Array.from({ length: 5000 }, (_, index) => ({
    id: String(index),
    title: `Sender ${index}`,
    detail: `Subject ${index}`,
  }));
  const kept = h('div', { style: 'height:600px;overflow:auto' });
  const whole = h('div', { style: 'height:600px;overflow:auto' });
  document.body.replaceChildren(kept, whole);
  const draw = (): void => drawList(kept, rows, { key: (row) => row.id, mark: (row) => row.title, draw: drawRow });
  draw();
  let next = rows.length;
  const ours = middleOf(() => {
    rows.unshift({ id: String(next), title: `New ${next++}`, detail: 'Just in' });
    draw();
    void kept.scrollHeight;
  });
  const yardstick = middleOf(() => {
    whole.replaceChildren(...rows.map(drawRow));
    void whole.scrollHeight;
  });
  return { name: 'one new row in a list of 5,000', ours, yardstick, against: 'drawing the whole list' };
}

export const comparisons = {
  priceChart,
  keptList,
  mailList,
  sanitiser,
  tenthPanel,
  elevenTiles,
  tradingScreen,
  speech,
  ...contacts,
  ...chats,
  ...folders,
};
