import { namedFirst } from '#page/rules/searchable.ts';
import { writesByTouch } from '../phone.ts';
import { state } from '../state.ts';

/** Enter in a search opens or ticks whoever has that very name, or else whom it found first. */
export function openFoundByEnter(search: HTMLInputElement, list: HTMLElement): void {
  search.addEventListener('keydown', (event) => {
    // On a touch screen it puts the keyboard away, and what is forwarded goes out by a press alone.
    if (event.key !== 'Enter' || !search.value.trim() || writesByTouch() || state.forwarding) return;
    event.preventDefault();
    const rows = [...list.querySelectorAll<HTMLElement>('.row')];
    const found = rows.map((row) => ({ row, name: row.querySelector('.title')?.textContent ?? '' }));
    namedFirst(search.value, found)[0]?.row.click();
    // Whoever was ticked leaves the field to the next name.
    if (document.activeElement === search) search.select();
  });
}
