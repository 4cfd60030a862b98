// Every part of the product's look in every state: the yardstick for new screens.
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { drawList } from '#ui/draw-list.ts';
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { showNotice } from '#ui/notice.ts';

const $ = pageFinder<PageIds['parts']>();

$('#textSize').addEventListener('input', () => document.documentElement.style.setProperty('--zunt-text', $('#textSize').value));

let rows = ['Anna Berg', 'Jonas Weber', 'Marta Keller'];
let drawn = 0;
function showRows(): void {
  drawList($('#keptRows'), rows, {
    key: (name) => name,
    mark: (name) => name,
    draw: (name) => {
      drawn += 1;
      return h(
        'button',
        { class: 'row', type: 'button' },
        h('span', { class: 'title' }, name),
        h('span', { class: 'time' }, `drawn ${drawn}`),
      );
    },
  });
  $('#keptCount').textContent = `${rows.length} rows, ${drawn} drawn: a row that stays is not drawn again.`;
}
$('#addRow').addEventListener('click', () => {
  rows = [`Guest ${rows.length + 1}`, ...rows];
  showRows();
});
$('#mixRows').addEventListener('click', () => {
  rows = rows.map((name, index) => rows[(index * 2 + 1) % rows.length] ?? name).filter((name, index, all) => all.indexOf(name) === index);
  showRows();
});
showRows();

$('#showNotice').addEventListener('click', () => showNotice($('#noticePlace'), 'Draft saved'));

$('#openDialog').addEventListener('click', () => $('#sampleDialog').showModal());
for (const button of document.querySelectorAll('[data-close]')) button.addEventListener('click', () => $('#sampleDialog').close());

const dragged = $('#dragged');
let left = 0;
let top = 0;
gesture($('#dragHandle'), {
  start: (event) => {
    if ((event.target as Element).closest('button')) return false;
    left = dragged.offsetLeft;
    top = dragged.offsetTop;
  },
  move: ({ x, y }) => {
    const { offsetWidth, offsetHeight } = dragged;
    const area = dragged.parentElement!;
    const place = {
      left: Math.min(Math.max(left + x, 0), area.clientWidth - offsetWidth),
      top: Math.min(Math.max(top + y, 0), area.clientHeight - offsetHeight),
    };
    dragged.style.left = `${place.left}px`;
    dragged.style.top = `${place.top}px`;
  },
});
