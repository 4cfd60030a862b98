import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newRecord } from './api.ts';
import { showRecord } from './page.ts';

/** The head of a box whose record is open, with the way to a new one. */
export const recordHead = (title: string, tab: string): HTMLElement =>
  h(
    'header',
    {},
    h('h2', {}, title),
    h('button', { class: 'button', type: 'button', onclick: () => showRecord(tab, newRecord(tab)) }, icon('i-plus'), 'New'),
  );
