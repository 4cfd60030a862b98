import { writesByTouch } from '../phone.ts';
import { state } from '../state.ts';

/** Enter in a search opens or ticks whom it found first. */
export function openFoundByEnter(search: HTMLInputElement, list: HTMLElement): void {
  search.addEventListener('keydown', (event) => {
    // On a touch screen it puts the keyboard away, and what is forwarded goes out by a press alone.
    if (event.key !== 'Enter' || !search.value.trim() || writesByTouch() || state.forwarding) return;
    event.preventDefault();
    list.querySelector<HTMLElement>('.row')?.click();
    // Whoever was ticked leaves the field to the next name.
    if (document.activeElement === search) search.select();
  });
}
